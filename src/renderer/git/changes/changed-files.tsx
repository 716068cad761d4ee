import { areSame } from '@vorn/client-core/store/are-same';
import { memo, type ReactNode, useState } from 'react';
import { useDrawnPart } from '../../components/ui/scrolling/use-drawn-part';
import { readableName } from '../../files/readable-name';
import { partsOf } from './file-parts';

/** Of a file that is folded, with the line below it. */
const FILE_PX = 33;

interface Changed {
  path: string;
}

interface ChangedFilesProps<File extends Changed> {
  files: readonly File[];
  /** Draws one, folded or not. To be the same function each time, or all are drawn anew. */
  draw(file: File): ReactNode;
}

/**
 * There may be thousands, so they stand in parts that are drawn as somebody comes near. What is drawn of a file stays
 * while the list changes around it.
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
