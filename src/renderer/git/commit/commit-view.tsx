import { type GitTarget, gitTargetKey } from '@vorn/client-core/devices/git-slice';
import { counted } from '@vorn/client-core/text/counted';
import { git } from '@vorn/toolbox-protocol/git';
import { useCallback, useEffect, useState } from 'react';
import { CopyIconButton } from '../../components/ui/controls/copy-icon-button';
import { useHeldLoading } from '../../components/ui/motion/loading';
import { LoadingBlank } from '../../components/ui/motion/loading-blank';
import { logHttpError } from '../../store/gateway/log-http-error';
import { sessionCache } from '../../store/session/session-cache';
import { ChangedFiles, truncatedNote } from '../changed-file-list';
import { BodyNote } from '../missing-diff';
import { CenterNote, UNREADABLE } from '../unreadable-repository';
import { type CommitEntry, EntryRow } from './commit-file';
import { CommitHeader, type CommitInfo } from './commit-header';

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

const COMMIT_CACHE_LIMIT = 20;

interface CommitViewData {
  info: CommitInfo;
  /** What the commit changed, compared with its first parent. */
  entries: readonly CommitEntry[];
  truncatedAt: number | null;
}

export type CommitState =
  { kind: 'loading' } | { kind: 'ready'; data: CommitViewData } | { kind: 'note'; text: string };

/** The commits that were read. A commit never changes. */
const commits = sessionCache<CommitState>(COMMIT_CACHE_LIMIT);
const UNREADABLE_COMMIT = "Couldn't load this commit.";
const LOADING: CommitState = { kind: 'loading' };

/** Reads a commit. For another one, the component needs another `key`. */
function useCommit(target: GitTarget, oid: string): CommitState {
  const { deviceId, workdir } = target;
  const key = `${gitTargetKey(target)}\0${oid}`;
  const [commit, setCommit] = useState(() => commits.get(key) ?? LOADING);
  useEffect(() => {
    if (commits.get(key)) return;
    let isWanted = true;
    void readCommit({ deviceId, workdir }, oid).then((read) => {
      if (!isWanted) return;
      if (read.kind === 'ready') commits.set(key, read);
      setCommit(read);
    });
    return () => {
      isWanted = false;
    };
  }, [deviceId, workdir, oid, key]);
  return commit;
}

async function readCommit({ deviceId, workdir: path }: GitTarget, oid: string): Promise<CommitState> {
  try {
    const [diff, infos] = await Promise.all([
      git.diff(deviceId, { path, to: oid }),
      git.commitInfo(deviceId, { path, oids: [oid] }),
    ]);
    if (diff.variant !== 'diff') return note(PROBLEMS[diff.variant]);
    const info = infos.variant === 'commit_info' && infos.commits.find((one) => one.oid === diff.toOid);
    if (!info) return note(UNREADABLE_COMMIT);
    return { kind: 'ready', data: { info, entries: diff.entries, truncatedAt: diff.truncatedAt } };
  } catch (error) {
    logHttpError('commit', error);
    return note(UNREADABLE_COMMIT);
  }
}

const note = (text: string): CommitState => ({ kind: 'note', text });

const PROBLEMS = {
  unknown_rev: 'This commit no longer exists in the repository.',
  not_a_repo: UNREADABLE.noRepository,
  git_unavailable: UNREADABLE.noGit,
};
