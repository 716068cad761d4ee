import { breakLoneCarriageReturns } from '@vorn/client-core/text/line-endings';
import { type CSSProperties, memo, type ReactNode, type RefObject, useEffect, useMemo, useRef, useState } from 'react';
import { KeptSelection } from '../components/ui/kept-selection';
import { useNearViewport } from '../markdown/blobs/near-viewport';
import { type DiffGap, type DiffRun, type DiffSection, diffSections } from './diff-sections';
import { drawInTurn } from './draw-in-turn';
import { addColored, HIGHLIGHT_MAX_CHARS } from './highlighted-code-block';
import { type CodeToken, sectionsOf } from './highlighting';
import { useHighlighting } from './use-highlighting';
import './diff-block.css';

interface DiffBlockProps {
  /** Its ending chooses the grammar. */
  name: string;
  oldString: string;
  newString: string;
  /** The line of the file at which the texts begin. */
  startLine?: number;
  /** Lines that are left out can be shown. */
  expandable?: boolean;
  lineNumbers?: boolean;
}

const LINE_PX = 18;
/** A gap and the lines after it. */
const FIRST_PARTS = 2;
const PARTS_IN_A_STEP = 5;

/**
 * How one text became another. Line numbers and colours change no height, so a transcript can hold hundreds of long
 * diffs: far from view they are plain text, and near it they get the rest in steps.
 */
export default function DiffBlock({
  name,
  oldString,
  newString,
  startLine = 1,
  expandable = false,
  lineNumbers = true,
}: DiffBlockProps) {
  const [opened, setOpened] = useState<ReadonlySet<number>>(new Set());
  const parts = useMemo(() => diffSections(oldString, newString, opened), [oldString, newString, opened]);
  const block = useRef<HTMLDivElement>(null);
  const [watched, isNear] = useNearViewport();
  const finished = useFinishedParts(parts.length, isNear, block);
  const oldColors = useLineColors(name, oldString, isNear);
  const newColors = useLineColors(name, newString, isNear);
  const digits = Math.max(2, String(startLine + lastLine(parts)).length);
  return (
    <div ref={watched}>
      <div
        ref={block}
        className={`text-small text-primary/70 letters-apart font-mono leading-[18px] wrap-anywhere whitespace-pre-wrap ${lineNumbers ? '' : 'diff-without-numbers'}`}
        style={{ '--gutter': lineNumbers ? `calc(${digits + 3}ch + 2px)` : '12px' } as CSSProperties}
      >
        <KeptSelection>
          {parts.map((part, index) => {
            if ('hidden' in part) {
              const open = () => setOpened(new Set([...opened, part.line]));
              return <Gap key={`gap ${part.line}`} hidden={part.hidden} onOpen={expandable ? open : undefined} />;
            }
            const isFinished = index < finished;
            return (
              <Section
                // biome-ignore lint/suspicious/noArrayIndexKey: a section is its place in the diff
                key={index}
                section={part}
                startLine={isFinished ? startLine : null}
                colors={isFinished ? colorsOf(part, oldColors, newColors) : []}
              />
            );
          })}
        </KeptSelection>
      </div>
    </div>
  );
}

function lastLine(parts: readonly (DiffSection | DiffGap)[]) {
  const runs = parts.flatMap((part) => ('hidden' in part ? [] : part.runs));
  return runs.reduce((last, { line, lineCount }) => Math.max(last, line + lineCount - 1), 0);
}

/**
 * Returns how many parts have numbers and colours: the first ones always have. A diff that goes out of view gives up the
 * others, unless something in it is selected.
 */
function useFinishedParts(count: number, isNear: boolean, block: RefObject<Element | null>): number {
  const [finished, setFinished] = useState(FIRST_PARTS);
  useEffect(() => {
    if (isNear && finished < count) return drawInTurn(() => setFinished(finished + PARTS_IN_A_STEP));
    if (!isNear && finished > FIRST_PARTS && !getSelection()?.containsNode(block.current as Element, true))
      setFinished(FIRST_PARTS);
  }, [count, isNear, finished, block]);
  return finished;
}

type LineColors = readonly (readonly CodeToken[] | undefined)[];

function useLineColors(name: string, text: string, isWanted: boolean): LineColors {
  const shown = useMemo(() => (text.length > HIGHLIGHT_MAX_CHARS ? '' : breakLoneCarriageReturns(text)), [text]);
  const colors = useHighlighting(name, shown, isWanted);
  return useMemo(() => {
    if (colors.length === 0) return [];
    return sectionsOf(shown).flatMap(
      (section, index): LineColors => colors[index] ?? new Array(section.split('\n').length).fill(undefined),
    );
  }, [shown, colors]);
}

/** For all lines of a section, in its order. */
const colorsOf = ({ runs }: DiffSection, oldColors: LineColors, newColors: LineColors): LineColors =>
  runs.flatMap(({ kind, line, lineCount }) =>
    (kind === 'removed' ? oldColors : newColors).slice(line, line + lineCount),
  );

interface SectionProps {
  section: DiffSection;
  /** Null as long as it has no numbers. */
  startLine: number | null;
  colors: LineColors;
}

const Section = memo(
  function Section({ section: { runs, lineCount }, startLine, colors }: SectionProps) {
    let offset = 0;
    return (
      // A single section is always laid out, so the height of a short diff is exact.
      <div
        className="not-only:[content-visibility:auto]"
        style={{ containIntrinsicHeight: `auto ${lineCount * LINE_PX}px` }}
      >
        {runs.map((run, index) => {
          const Lines = RUN_ELEMENTS[run.kind];
          const first = offset;
          offset += run.lineCount;
          return (
            // biome-ignore lint/suspicious/noArrayIndexKey: a run is its place in the section
            <Lines key={index} className="diff-lines">
              {startLine === null ? `${run.text}\n` : finishedLines(run, startLine, colors.slice(first, offset))}
            </Lines>
          );
        })}
      </div>
    );
  },
  (a, b) =>
    a.section === b.section &&
    a.startLine === b.startLine &&
    a.colors.length === b.colors.length &&
    a.colors.every((line, index) => line === b.colors[index]),
);

const RUN_ELEMENTS = { same: 'div', removed: 'del', added: 'ins' } as const;

function finishedLines({ text, line }: DiffRun, startLine: number, colors: LineColors): ReactNode[] {
  const pieces: ReactNode[] = [];
  for (const [index, content] of text.split('\n').entries()) {
    pieces.push(<span key={`line ${index}`} data-number={startLine + line + index} className="diff-number" />);
    addColored(pieces, `${content}\n`, colors[index]);
  }
  return pieces;
}

function Gap({ hidden, onOpen }: { hidden: number; onOpen?: () => void }) {
  if (!onOpen) return <div className="diff-gap bg-primary/6 my-1 h-1" />;
  return (
    <button
      type="button"
      onClick={onOpen}
      className="diff-gap bg-primary/6 hover:bg-primary/12 text-dim hover:text-highlight font-ui my-1 block h-6 w-full pl-(--gutter) text-left focus-visible:-outline-offset-2"
    >
      {hidden} unmodified lines
    </button>
  );
}
