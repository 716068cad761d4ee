import { type GitTarget, selectGitChangesForTarget } from '@vorn/client-core/devices/git-slice';
import { useCallback, useMemo } from 'react';
import { LoadingBlank } from '../../components/ui/motion/loading-blank';
import { useVornStore } from '../../store/session/session-scope';
import { ChangedFiles } from '../changed-files';
import { BodyNote, CenterNote, NOTES, truncatedNote } from '../notes';
import { useGitChangesRefresh } from '../use-git-changes-refresh';
import { FileRow } from './file-row';
import { type ShownFile, useShownFiles } from './shown-files';
import { StillFiles } from './still-files';

interface GitChangesViewProps {
  target: GitTarget;
}

/** All uncommitted changes of a repository. The element around it must scroll. */
export function GitChangesView({ target: { deviceId, workdir } }: GitChangesViewProps) {
  const target = useMemo(() => ({ deviceId, workdir }), [deviceId, workdir]);
  useGitChangesRefresh(useMemo(() => [target], [target]));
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
  if (!shown?.files.length) return <CenterNote>{note ?? NOTES.clean}</CenterNote>;
  return (
    <StillFiles>
      <ChangedFiles files={shown.files} draw={draw} />
      {note && <BodyNote>{note}</BodyNote>}
    </StillFiles>
  );
}

const UNAVAILABLE_NOTES = {
  'git-unavailable': NOTES.noGit,
  unsupported: NOTES.noBrowsing,
  offline: NOTES.offline,
};

function noteOf(listing: NonNullable<ReturnType<typeof selectGitChangesForTarget>>): string | null {
  switch (listing.kind) {
    case 'ready': {
      const { truncatedAt } = listing.data;
      return truncatedAt === null ? null : truncatedNote(truncatedAt);
    }
    case 'not-a-repo':
      return NOTES.noRepository;
    case 'unavailable':
      return UNAVAILABLE_NOTES[listing.reason];
    case 'error':
      return NOTES.unreadableChanges;
  }
}
