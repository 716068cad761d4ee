import { useMemo } from 'react';
import { DiffLines } from './diff-lines';
import { HighlightedCodeBlock } from './highlighted-code-block';
import { patchSections } from './patch-sections';

interface PatchBlockProps {
  /** The file's name. Its ending chooses the grammar. */
  name: string;
  /** The patch of one file, in the unified format. */
  patch: string;
}

/** Shows a patch in the unified format as a diff. Text that can't be read as one is shown as it stands. */
export function PatchBlock({ name, patch }: PatchBlockProps) {
  const sections = useMemo(() => patchSections(patch), [patch]);
  if (!sections) return patch && <HighlightedCodeBlock filename="changes.diff" contents={patch} />;
  return <DiffLines name={name} {...sections} gaps="count" />;
}
