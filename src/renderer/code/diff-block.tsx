import { breakLoneCarriageReturns } from '@vorn/client-core/text/line-endings';
import {
  type CSSProperties,
  memo,
  type ReactNode,
  type RefObject,
  useEffect,
  useEffectEvent,
  useMemo,
  useRef,
  useState,
} from 'react';
import { areSame } from '../components/ui/are-same';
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
/** At least as many as fit into the box of a diff. */
const FIRST_LINES = 20;
/** What is drawn first fills the view; whoever has gone far beyond it need not wait as often. */
const [LEAST_STEP_PARTS, MOST_STEP_PARTS] = [5, 20];
const GAP_PX = 12;

/**
 * How one text became another. A transcript can hold hundreds of long diffs: each has its height at once, and beyond the
 * first lines it is drawn, in steps, only as far as somebody scrolls.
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
  const [watched, isNear] = useNearViewport();
  const block = useRef<HTMLDivElement>(null);
  const [drawnCount, drawMore] = useDrawnParts(parts, isNear, block);
  const drawn = useMemo(() => measure(parts.slice(0, drawnCount)), [parts, drawnCount]);
  const whole = useMemo(() => measure(parts), [parts]);
  const oldColors = useLineColors(name, oldString, drawn.oldEnd, isNear);
  const newColors = useLineColors(name, newString, drawn.newEnd, isNear);
  const digits = Math.max(2, String(startLine + Math.max(whole.oldEnd, whole.newEnd) - 1).length);
  return (
    <div ref={watched}>
      <div
        ref={block}
        className={`text-small text-muted letters-apart font-mono leading-[18px] wrap-anywhere whitespace-pre-wrap ${lineNumbers ? '' : 'diff-without-numbers'}`}
        style={{ '--gutter': lineNumbers ? `calc(${digits + 3}ch + 2px)` : '12px' } as CSSProperties}
      >
        <KeptSelection>
          {parts.slice(0, drawnCount).map((part, index) => {
            if ('hidden' in part) {
              const open = () => setOpened(new Set([...opened, part.line]));
              return <Gap key={`gap ${part.line}`} hidden={part.hidden} onOpen={expandable ? open : undefined} />;
            }
            const colors = colorsOf(part, oldColors, newColors);
            // biome-ignore lint/suspicious/noArrayIndexKey: a section is its place in the diff
            return <Section key={index} section={part} startLine={startLine} colors={colors} />;
          })}
        </KeptSelection>
        {drawnCount < parts.length && (
          // Each step has a new one, which is asked anew whether it is near.
          <Undrawn key={drawnCount} height={whole.height - drawn.height} onNear={drawMore} />
        )}
      </div>
    </div>
  );
}

type DiffPart = DiffSection | DiffGap;

/** The height of lines that don't wrap, and the lines of both texts at which the parts end. */
function measure(parts: readonly DiffPart[]) {
  let [height, oldEnd, newEnd] = [0, 0, 0];
  for (const part of parts) {
    if ('hidden' in part) {
      height += GAP_PX;
      continue;
    }
    height += part.lineCount * LINE_PX;
    for (const { kind, line, lineCount } of part.runs) {
      if (kind === 'removed') oldEnd = line + lineCount;
      else newEnd = line + lineCount;
    }
  }
  return { height, oldEnd, newEnd };
}

/** A diff that goes out of view gives up all but its first lines, unless something in it is selected. */
function useDrawnParts(
  parts: readonly DiffPart[],
  isNear: boolean,
  block: RefObject<Element | null>,
): [count: number, drawMore: () => void] {
  const first = useMemo(() => {
    let lines = 0;
    const last = parts.findIndex((part) => {
      lines += 'hidden' in part ? 0 : part.lineCount;
      return lines >= FIRST_LINES;
    });
    return last < 0 ? parts.length : last + 1;
  }, [parts]);
  const [more, setMore] = useState(0);
  useEffect(() => {
    if (!isNear && more > 0 && !getSelection()?.containsNode(block.current as Element, true)) setMore(0);
  }, [isNear, more, block]);
  const step = Math.min(Math.max(more, LEAST_STEP_PARTS), MOST_STEP_PARTS);
  return [Math.min(first + more, parts.length), () => setMore(more + step)];
}

/** The room of lines that come once somebody is near. */
function Undrawn({ height, onNear }: { height: number; onNear: () => void }) {
  const [watched, isNear] = useNearViewport();
  const draw = useEffectEvent(onNear);
  useEffect(() => (isNear ? drawInTurn(() => draw()) : undefined), [isNear]);
  return <div ref={watched} style={{ height }} />;
}

type LineColors = readonly (readonly CodeToken[] | undefined)[];

/** Of so many lines: a long text would keep the highlighter from others, and its colours take much memory. */
function useLineColors(name: string, text: string, lineCount: number, isWanted: boolean): LineColors {
  const shown = useMemo(
    () => (text.length > HIGHLIGHT_MAX_CHARS ? '' : firstLines(breakLoneCarriageReturns(text), lineCount)),
    [text, lineCount],
  );
  const colors = useHighlighting(name, shown, isWanted);
  return useMemo(() => {
    if (colors.length === 0) return [];
    return sectionsOf(shown).flatMap(
      (section, index): LineColors => colors[index] ?? new Array(section.split('\n').length).fill(undefined),
    );
  }, [shown, colors]);
}

function firstLines(text: string, count: number): string {
  let end = -1;
  for (let line = 0; line < count; line++) {
    end = text.indexOf('\n', end + 1);
    if (end < 0) return text;
  }
  return text.slice(0, Math.max(0, end));
}

/** For all lines of a section, in its order. */
const colorsOf = ({ runs }: DiffSection, oldColors: LineColors, newColors: LineColors): LineColors =>
  runs.flatMap(({ kind, line, lineCount }) =>
    (kind === 'removed' ? oldColors : newColors).slice(line, line + lineCount),
  );

interface SectionProps {
  section: DiffSection;
  startLine: number;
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
              {linesOf(run, startLine, colors.slice(first, offset))}
            </Lines>
          );
        })}
      </div>
    );
  },
  (a, b) => a.section === b.section && a.startLine === b.startLine && areSame(a.colors, b.colors),
);

const RUN_ELEMENTS = { same: 'div', removed: 'del', added: 'ins' } as const;

function linesOf({ text, line }: DiffRun, startLine: number, colors: LineColors): ReactNode[] {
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
