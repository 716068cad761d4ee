import { areSame } from '@vorn/client-core/store/are-same';
import { memo } from 'react';
import { ColoredLine } from '../../code/colored-line';
import { RUN_ELEMENTS } from '../../code/diff-lines';
import type { EditedLine } from '../../code/edited-lines';
import type { DeletionsSlice, SegmentSlice } from './live-layout';

interface SliceLinesProps {
  slice: SegmentSlice | DeletionsSlice;
  /** All lines of the text that the slice is a part of. */
  lines: readonly EditedLine[];
  /** Which lines of the slice are drawn. */
  from: number;
  to: number;
  lineHeight: number;
}

/** Lines of a slice with their numbers. Takes the height of the whole slice. */
export function SliceLines({ slice, lines, from, to, lineHeight }: SliceLinesProps) {
  const runs =
    slice.kind === 'deletions'
      ? [{ kind: 'removed' as const, lineCount: slice.lineCount }]
      : slice.runs.map(({ isAdded, lineCount }) => ({
          kind: isAdded ? ('added' as const) : ('same' as const),
          lineCount,
        }));
  let end = 0;
  return (
    <>
      {from > 0 && <div style={{ height: from * lineHeight }} />}
      {runs.map(({ kind, lineCount }, index) => {
        const start = Math.max(from, end);
        end += lineCount;
        const first = slice.firstLine + start;
        const drawn = lines.slice(first, slice.firstLine + Math.min(to, end));
        // biome-ignore lint/suspicious/noArrayIndexKey: only its place tells a run from others
        return drawn.length > 0 && <Run key={index} kind={kind} number={first + 1} lines={drawn} />;
      })}
      {to < slice.lineCount && <div style={{ height: (slice.lineCount - to) * lineHeight }} />}
    </>
  );
}

interface RunProps {
  kind: keyof typeof RUN_ELEMENTS;
  /** The number of the first line. */
  number: number;
  lines: readonly EditedLine[];
}

const Run = memo(
  function Run({ kind, number, lines }: RunProps) {
    const Lines = RUN_ELEMENTS[kind];
    return (
      <Lines className="diff-lines diff-sheet-lines">
        <span aria-hidden="true" className="diff-sheet-numbers">
          {lines.map((_, index) => number + index).join('\n')}
        </span>
        <div className="grow">
          {lines.map((line) => (
            <ColoredLine key={line.id} line={line} />
          ))}
        </div>
      </Lines>
    );
  },
  (a, b) => a.kind === b.kind && a.number === b.number && areSame(a.lines, b.lines),
);
