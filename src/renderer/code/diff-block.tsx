import { parseDiffFromFile } from '@pierre/diffs';
import { FileDiff, MultiFileDiff } from '@pierre/diffs/react';
import { useMemo } from 'react';
import { useIsDarkTheme } from '../components/ui/use-is-dark-theme';
import { DIFF_FLUSH_STYLE, DIFF_SEPARATOR_CSS, DIFF_STYLE, diffRenderOptions } from './diff-options';

interface DiffBlockProps {
  /** Its ending chooses the grammar. */
  name: string;
  oldString: string;
  newString: string;
  /** The line of the file at which the texts begin. */
  startLine?: number;
  /** Lines that are left out can be shown. */
  expandable?: boolean;
  /** From edge to edge. */
  flush?: boolean;
}

/** How one text became another. Imported with `lazy`. */
export default function DiffBlock({ name, oldString, newString, startLine, expandable, flush }: DiffBlockProps) {
  const isDark = useIsDarkTheme();
  const oldFile = useMemo(() => fileOf(name, oldString), [name, oldString]);
  const newFile = useMemo(() => fileOf(name, newString), [name, newString]);
  const diff = useMemo(() => {
    if (!startLine) return null;
    const parsed = parseDiffFromFile(oldFile, newFile);
    for (const hunk of parsed.hunks) {
      hunk.additionStart += startLine - 1;
      hunk.deletionStart += startLine - 1;
    }
    return parsed;
  }, [oldFile, newFile, startLine]);
  const options = {
    ...diffRenderOptions(isDark),
    ...(expandable && { hunkSeparators: 'line-info' as const, unsafeCSS: DIFF_SEPARATOR_CSS }),
  };
  const style = flush ? DIFF_FLUSH_STYLE : DIFF_STYLE;
  const isDeletion = newString === '' && oldString !== '';
  return diff && !isDeletion ? (
    <FileDiff fileDiff={diff} options={options} style={style} />
  ) : (
    <MultiFileDiff oldFile={oldFile} newFile={newFile} options={options} style={style} />
  );
}

function fileOf(name: string, text: string) {
  const contents = text.replace(/\r(?!\n)/g, '\n');
  return { name, contents: contents && !contents.endsWith('\n') ? `${contents}\n` : contents };
}
