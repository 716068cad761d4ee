import { type GitTarget, gitTargetKey } from '@vorn/client-core/devices/git-slice';
import { displayStatus } from '@vorn/toolbox-protocol/git';
import { memo } from 'react';
import { useStore } from '../../store/app-store';
import { ChangedFile } from '../changed-files';
import { FileDiffBody } from './file-diff-body';
import { openFileKey, type ShownFile } from './shown-files';

const STATUS_GLYPHS = { modified: 'M', added: 'A', untracked: 'U', deleted: 'D', renamed: 'R' } as const;

interface FileRowProps extends ShownFile {
  target: GitTarget;
  root: string;
}

export const FileRow = memo(function FileRow({ target, root, change, isOpen, isUnsaved }: FileRowProps) {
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
