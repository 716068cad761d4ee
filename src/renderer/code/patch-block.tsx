import { useMemo } from 'react';
import { DiffParts } from './diff-parts';
import { HighlightedCodeBlock } from './highlighted-code-block';
import { patchSections } from './patch-sections';

interface PatchBlockProps {
  /** Of the file. Its ending chooses the grammar. */
  name: string;
  /** In the unified format, of one file. */
  patch: string;
}

/** Shows a patch in the unified format as a diff. Text that can't be read as one is shown as it stands. */
export function PatchBlock({ name, patch }: PatchBlockProps) {
  const sections = useMemo(() => patchSections(patch), [patch]);
  if (!sections) return patch && <HighlightedCodeBlock filename="changes.diff" contents={patch} />;
  return <DiffParts name={name} {...sections} gaps="count" />;
}
