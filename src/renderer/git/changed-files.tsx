import { areSame } from '@vorn/client-core/store/are-same';
import { type MouseEvent, memo, type ReactNode, useState } from 'react';
import { flushSync } from 'react-dom';
import { AnimatedChevron } from '../components/ui/motion/animated-chevron';
import { useDrawnPart } from '../components/ui/scrolling/use-drawn-part';
import { readableName } from '../files/readable-name';
import { partsOf } from './file-parts';
import { keepPlace } from './keep-place';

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

/** Modified, added, untracked, deleted, renamed or copied, in conflict. */
export type ChangeGlyph = 'M' | 'A' | 'U' | 'D' | 'R' | 'X';

const GLYPH_INK: Record<ChangeGlyph, string> = {
  M: 'text-warning-ink',
  A: 'text-success-ink',
  U: 'text-success-ink',
  D: 'text-error-ink',
  R: 'text-muted',
  X: 'text-error-ink',
};

interface ChangedFileProps {
  glyph: ChangeGlyph;
  path: string;
  /** Where a renamed or copied file comes from. */
  origPath: string | null;
  /** Null if there are no lines to count. */
  additions: number | null;
  deletions: number | null;
  isOpen: boolean;
  isUnsaved?: boolean;
  onToggle(): void;
  children: ReactNode;
}

/** A row for a changed file. While it is open, its changes stand below, and the row stays in view beside them. */
export function ChangedFile({
  glyph,
  path,
  origPath,
  additions,
  deletions,
  isOpen,
  isUnsaved = false,
  onToggle,
  children,
}: ChangedFileProps) {
  const toggle = ({ currentTarget: row }: MouseEvent) => {
    const { top } = row.getBoundingClientRect();
    flushSync(onToggle);
    keepPlace(row, top); // else closing long changes would scroll the row away
  };
  const name = path.lastIndexOf('/') + 1;
  return (
    <div data-changed-file={path} className="border-line-faint border-b">
      {/* Only open rows are sticky: thousands of sticky rows would take very long to paint. */}
      <div className={isOpen ? 'bg-popover-bg border-line-faint sticky top-0 z-2 border-b' : ''}>
        <button
          type="button"
          aria-expanded={isOpen}
          onClick={toggle}
          className="text-normal hover:bg-surface-hover h-row flex w-full items-center gap-2 px-3 text-left whitespace-pre focus-visible:-outline-offset-2"
        >
          <AnimatedChevron open={isOpen} className="text-dim" />
          <span className={`text-small w-2 text-center font-mono font-semibold ${GLYPH_INK[glyph]}`}>{glyph}</span>
          <span className="flex min-w-0 flex-1 items-center overflow-hidden">
            <span className="text-faint truncate">{readableName(path.slice(0, name))}</span>
            <span className="text-highlight max-w-full shrink-0 truncate">{readableName(path.slice(name))}</span>
            {origPath !== null && (
              <span className="text-dim min-w-12 flex-1 truncate pl-2">← {readableName(origPath)}</span>
            )}
          </span>
          {isUnsaved && <span role="img" aria-label="Not saved" className="bg-primary/50 size-1.5 rounded-full" />}
          <span className="text-small shrink-0 font-mono tabular-nums">
            {additions !== null && <span className="text-success-ink">+{additions}</span>}
            {deletions !== null && <span className="text-error-ink"> −{deletions}</span>}
          </span>
        </button>
      </div>
      {isOpen && children}
    </div>
  );
}
