import type { MouseEvent, ReactNode } from 'react';
import { flushSync } from 'react-dom';
import { AnimatedChevron } from '../components/ui/motion/animated-chevron';
import { readableName } from '../files/readable-name';
import { keepPlace } from './keep-place';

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
          <span dir="ltr" className="flex min-w-0 flex-1 items-center overflow-hidden">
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
