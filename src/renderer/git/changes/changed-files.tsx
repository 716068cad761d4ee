import { memo, type ReactNode, useMemo } from 'react';
import { areSame } from '../../components/ui/are-same';
import { beginsPart, cutAt } from '../../components/ui/row-parts';
import { useDrawnPart } from '../../components/ui/scrolling/use-drawn-part';
import { readableName } from '../../files/readable-name';

/** Of a file that is folded, with the line below it. */
const FILE_PX = 33;

/** A list that is not longer stays in one part, whatever comes and goes. */
const PART_FILES = 50;

interface Changed {
  path: string;
}

interface ChangedFilesProps<File extends Changed> {
  files: readonly File[];
  /** Draws one, folded or not. To be the same function each time, or all are drawn anew. */
  draw(file: File): ReactNode;
}

/** There may be thousands, so they stand in parts that are drawn as somebody comes near. */
export function ChangedFiles<File extends Changed>({ files, draw }: ChangedFilesProps<File>) {
  const parts = useMemo(() => cutAt(files, ({ path }) => files.length > PART_FILES && beginsPart(path)), [files]);
  return parts.map((part, index) => (
    <Part key={index > 0 ? part[0]?.path : ''} files={part} draw={draw as ChangedFilesProps<Changed>['draw']} />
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
        className="overflow-clip [content-visibility:auto]"
      >
        {drawn === 'names' && files.map(({ path }) => <p key={path}>{readableName(path)}</p>)}
        {drawn === 'all' && files.map(draw)}
      </div>
    );
  },
  (before, after) => before.draw === after.draw && areSame(before.files, after.files),
);
