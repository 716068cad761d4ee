import type { GitTarget } from '@vorn/client-core/devices/git-slice';
import { basename } from '@vorn/gateway-api/paths';
import { git } from '@vorn/toolbox-protocol/git';
import type { GitChangeKind } from '@vorn/toolbox-protocol/operations/git-shared';
import { useEffect, useState } from 'react';
import { PatchBlock } from '../../code/patch-block';
import { LoadingBlank } from '../../components/ui/motion/loading-blank';
import { logHttpError } from '../../store/gateway/log-http-error';
import { ChangedFile, type ChangeGlyph } from '../changed-file-row';
import { BodyNote, missingPatchNote, NO_DIFF } from '../missing-diff';

const KIND_GLYPHS: Record<GitChangeKind, ChangeGlyph> = {
  modified: 'M',
  type_changed: 'M',
  added: 'A',
  untracked: 'A',
  deleted: 'D',
  renamed: 'R',
  copied: 'R',
  unmerged: 'X',
};

/** A changed file, as the device describes it. */
export type CommitEntry = Extract<Awaited<ReturnType<typeof git.diff>>, { variant: 'diff' }>['entries'][number];

interface EntryProps {
  target: GitTarget;
  oid: string;
  entry: CommitEntry;
}

/** A file that the commit changed, with its patch once it is opened. */
export function EntryRow(props: EntryProps) {
  const [isOpen, setIsOpen] = useState(false);
  const { path, origPath, kind, additions, deletions } = props.entry;
  return (
    <ChangedFile
      {...{ path, origPath, additions, deletions, isOpen }}
      glyph={KIND_GLYPHS[kind]}
      onToggle={() => setIsOpen(!isOpen)}
    >
      <EntryBody {...props} />
    </ChangedFile>
  );
}

function EntryBody(props: EntryProps) {
  const { path, binary, patch, patchOmitted } = props.entry;
  if (binary) return <BodyNote>{NO_DIFF.binary}</BodyNote>;
  if (patch !== null) return <PatchBlock name={basename(path)} patch={patch} />;
  if (patchOmitted) return <RescopedEntryBody {...props} />;
  return <BodyNote>{NO_DIFF.noContent}</BodyNote>;
}

/** Reads the patch of a single file: a large commit comes without the patches of some files. */
function RescopedEntryBody({ target: { deviceId, workdir }, oid, entry: { path, origPath } }: EntryProps) {
  const [read, setRead] = useState<{ patch: string } | { note: string } | null>(null);
  useEffect(() => {
    let isWanted = true;
    void readPatch({ deviceId, workdir }, oid, path, origPath).then((found) => isWanted && setRead(found));
    return () => {
      isWanted = false;
    };
  }, [deviceId, workdir, oid, path, origPath]);
  if (!read) {
    return (
      <div className="h-row">
        <LoadingBlank />
      </div>
    );
  }
  return 'patch' in read ? <PatchBlock name={basename(path)} patch={read.patch} /> : <BodyNote>{read.note}</BodyNote>;
}

async function readPatch({ deviceId, workdir }: GitTarget, oid: string, path: string, origPath: string | null) {
  try {
    const paths = origPath === null ? [path] : [path, origPath];
    const diff = await git.diff(deviceId, { path: workdir, to: oid, paths });
    if (diff.variant !== 'diff') return { note: NO_DIFF.unreadable };
    const entry = diff.entries.find((one) => one.path === path);
    if (entry && entry.patch !== null) return { patch: entry.patch };
    return { note: missingPatchNote(entry) };
  } catch (error) {
    logHttpError('commit', error);
    return { note: NO_DIFF.unreadable };
  }
}
