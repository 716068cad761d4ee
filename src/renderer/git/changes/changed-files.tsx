import { areSame } from '@vorn/client-core/store/are-same';
import { memo, type ReactNode } from 'react';
import { useKeptParts } from '../../components/ui/kept-parts';
import { useDrawnPart } from '../../components/ui/scrolling/use-drawn-part';
import { readableName } from '../../files/readable-name';

/** The height of a closed file's row, with the line below it. */
const FILE_PX = 33;

interface Changed {
  path: string;
}

const pathOf = ({ path }: Changed) => path;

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
  return useKeptParts(files, pathOf).map(({ key, rows }) => (
    <Part key={key} files={rows} draw={draw as ChangedFilesProps<Changed>['draw']} />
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
            <p key={path} style={{ height: FILE_PX }} className="truncate">
              {readableName(path)}
            </p>
          ))}
        {drawn === 'all' && files.map(draw)}
      </div>
    );
  },
  (before, after) => before.draw === after.draw && areSame(before.files, after.files),
);
