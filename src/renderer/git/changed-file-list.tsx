import { areSame } from '@vorn/client-core/store/are-same';
import { memo, type ReactNode, useState } from 'react';
import { useDrawnPart } from '../components/ui/scrolling/use-drawn-part';
import { readableName } from '../files/readable-name';
import { partsOf } from './changed-file-parts';

/** The height of a closed file's row, with the line below it. */
const FILE_PX = 33;

interface Changed {
  path: string;
}

interface ChangedFilesProps<File extends Changed> {
  files: readonly File[];
  /** Draws a file, open or closed. Must stay the same function, or all files are rendered again. */
  draw(file: File): ReactNode;
}

/**
 * Lists changed files. There may be thousands, so each part of the list is drawn only when it comes near the view. A
 * file stays mounted while the list changes around it.
 */
export function ChangedFiles<File extends Changed>({ files, draw }: ChangedFilesProps<File>) {
  const [list, setList] = useState(() => ({ files, parts: partsOf(files, []) }));
  if (list.files !== files) setList({ files, parts: partsOf(files, list.parts) });
  return list.parts.map((part) => (
    <Part key={part.key} files={part.files} draw={draw as ChangedFilesProps<Changed>['draw']} />
  ));
}

const Part = memo(
  function Part({ files, draw }: ChangedFilesProps<Changed>) {
    const [part, drawn] = useDrawnPart();
    const height = files.length * FILE_PX;
    return (
      <div
        ref={part}
        style={drawn === 'all' ? { containIntrinsicHeight: `auto ${height}px` } : { height }}
        className="[content-visibility:auto]"
      >
        {drawn === 'names' &&
          files.map(({ path }) => (
            <p key={path} dir="ltr" style={{ height: FILE_PX }} className="truncate">
              {readableName(path)}
            </p>
          ))}
        {drawn === 'all' && files.map(draw)}
      </div>
    );
  },
  (before, after) => before.draw === after.draw && areSame(before.files, after.files),
);

/** Says that a list of changed files has no more entries than these. */
export const truncatedNote = (entries: number) => `Listing truncated at ${entries} entries.`;
