import { type GitTarget, gitTargetKey, selectGitChangesForTarget } from '@vorn/client-core/devices/git-slice';
import { displayStatus } from '@vorn/toolbox-protocol/git';
import { memo, useCallback, useMemo } from 'react';
import { LoadingBlank } from '../../components/ui/motion/loading-blank';
import { useStore } from '../../store/app-store';
import { useVornStore } from '../../store/session/session-scope';
import { ChangedFiles, truncatedNote } from '../changed-file-list';
import { ChangedFile } from '../changed-file-row';
import { BodyNote } from '../missing-diff';
import { CenterNote, UNREADABLE } from '../unreadable-repository';
import { useRepositoryRefresh } from '../use-git-changes-refresh';
import { FileDiffBody } from './file-diff-body';
import { openFileKey, type ShownFile, useShownFiles } from './shown-files';

interface GitChangesViewProps {
  target: GitTarget;
}

/** All uncommitted changes of a repository. The element around it must scroll. */
export function GitChangesView({ target: { deviceId, workdir } }: GitChangesViewProps) {
  const target = useMemo(() => ({ deviceId, workdir }), [deviceId, workdir]);
  useRepositoryRefresh(target, 'refreshGitChanges');
  const listing = useVornStore((state) => selectGitChangesForTarget(state, target));
  const shown = useShownFiles(target);
  const root = shown?.root ?? '';
  const draw = useCallback(
    (file: ShownFile) => <FileRow key={file.path} target={target} root={root} {...file} />,
    [target, root],
  );

  if (!listing) return <LoadingBlank />;
  const note = noteOf(listing);
  // Unsaved edits stay on show, whatever has become of the repository.
  if (!shown?.files.length) return <CenterNote>{note ?? 'Working tree clean.'}</CenterNote>;
  // Without an element of their own, the parts of the list would shrink into the view.
  return (
    <div>
      <ChangedFiles files={shown.files} draw={draw} />
      {note && <BodyNote>{note}</BodyNote>}
    </div>
  );
}

const UNAVAILABLE_NOTES = {
  'git-unavailable': UNREADABLE.noGit,
  unsupported: "This device's Vorn version doesn't support browsing git yet.",
  offline: UNREADABLE.offline,
};

function noteOf(listing: NonNullable<ReturnType<typeof selectGitChangesForTarget>>): string | null {
  switch (listing.kind) {
    case 'ready': {
      const { truncatedAt } = listing.data;
      return truncatedAt === null ? null : truncatedNote(truncatedAt);
    }
    case 'not-a-repo':
      return UNREADABLE.noRepository;
    case 'unavailable':
      return UNAVAILABLE_NOTES[listing.reason];
    case 'error':
      return "Couldn't load changes — refresh to try again.";
  }
}

const STATUS_GLYPHS = { modified: 'M', added: 'A', untracked: 'U', deleted: 'D', renamed: 'R' } as const;

interface FileRowProps extends ShownFile {
  target: GitTarget;
  root: string;
}

const FileRow = memo(function FileRow({ target, root, change, isOpen, isUnsaved }: FileRowProps) {
  const { path, origPath, additions, deletions, staged, unstaged } = change;
  return (
    <ChangedFile
      glyph={STATUS_GLYPHS[displayStatus(staged, unstaged)]}
      {...{ path, origPath, additions, deletions, isOpen, isUnsaved }}
      onToggle={() => useStore.getState().toggleGitDiffOpen(gitTargetKey(target), openFileKey(root, path))}
    >
      <FileDiffBody target={target} root={root} change={change} />
    </ChangedFile>
  );
});
