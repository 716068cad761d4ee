import type { GitTarget } from '@vorn/client-core/devices/git-slice';
import { counted } from '@vorn/client-core/text/counted';
import { useCallback } from 'react';
import { CopyIconButton } from '../../components/ui/controls/copy-icon-button';
import { useHeldLoading } from '../../components/ui/motion/loading';
import { LoadingBlank } from '../../components/ui/motion/loading-blank';
import { ChangedFiles } from '../changed-files';
import { BodyNote, CenterNote, truncatedNote } from '../notes';
import { EntryRow } from './commit-file';
import { CommitHeader } from './commit-header';
import { type CommitEntry, type CommitState, type CommitViewData, useCommit } from './use-commit';

interface GitCommitViewProps {
  target: GitTarget;
  oid: string;
}

/** Shows what a commit says and what it changed. Another commit needs another `key`. */
export function GitCommitView({ target, oid }: GitCommitViewProps) {
  return <CommitPage target={target} oid={oid} commit={useCommit(target, oid)} />;
}

interface CommitPageProps extends GitCommitViewProps {
  commit: CommitState;
}

export function CommitPage({ target, oid, commit }: CommitPageProps) {
  const isLoading = useHeldLoading(commit.kind === 'loading');
  return (
    <>
      <div className="border-line-faint h-band text-normal text-muted flex shrink-0 items-center border-b pr-2 pl-3">
        {commit.kind === 'ready' && <CommitStats entries={commit.data.entries} />}
        <span className="ml-auto">
          <CopyIconButton label="Copy full hash" text={oid} placement="below" />
        </span>
      </div>
      <div className="flex min-h-0 grow flex-col overflow-y-auto">
        {isLoading && <LoadingBlank />}
        {!isLoading && commit.kind === 'ready' && <CommitBody target={target} data={commit.data} />}
        {!isLoading && commit.kind === 'note' && <CenterNote>{commit.text}</CenterNote>}
      </div>
    </>
  );
}

function CommitStats({ entries }: Pick<CommitViewData, 'entries'>) {
  return `${counted(entries.length, 'file')} changed`;
}

function CommitBody({ target, data }: { target: GitTarget; data: CommitViewData }) {
  const { info, entries, truncatedAt } = data;
  const { deviceId, workdir } = target;
  const draw = useCallback(
    (entry: CommitEntry) => <EntryRow key={entry.path} target={{ deviceId, workdir }} oid={info.oid} entry={entry} />,
    [deviceId, workdir, info.oid],
  );
  return (
    <div className="shrink-0">
      <CommitHeader info={info} />
      <ChangedFiles files={entries} draw={draw} />
      {truncatedAt !== null && <BodyNote>{truncatedNote(truncatedAt)}</BodyNote>}
    </div>
  );
}
