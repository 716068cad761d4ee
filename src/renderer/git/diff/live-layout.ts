import { areSame } from '@vorn/client-core/store/are-same';
import { commonHead, commonTail } from '@vorn/client-core/text/common-ends';
import { changesOf } from '../../code/changed-lines';
import { CONTEXT_LINES, LEAST_FOLDED_LINES } from '../../code/folded-lines';

export type DiffSlice = SegmentSlice | DeletionsSlice | GapSlice;

/** Lines of the text that are edited in one text area. */
export interface SegmentSlice {
  kind: 'segment';
  /**
   * Stays the same while the segment's text changes. When an edit cuts a segment in two, the part with the edited line
   * keeps the id.
   */
  id: number;
  firstLine: number;
  lineCount: number;
  /** The added and the unchanged lines of the segment, from first to last. */
  runs: readonly LineRun[];
}

export interface LineRun {
  isAdded: boolean;
  lineCount: number;
}

/** Lines of the HEAD text. */
export interface DeletionsSlice {
  kind: 'deletions';
  id: number;
  firstLine: number;
  lineCount: number;
}

/** Unchanged lines that are left out. */
export interface GapSlice {
  kind: 'gap';
  /** The number of the first line in the HEAD text, and how many lines there are. */
  key: string;
  startLine: number;
  count: number;
}

/** A segment has at most this many lines: a larger text area would open slowly, and take letters slowly. */
const MOST_SEGMENT_LINES = 1000;
/** Where more lines follow each other, segments are smaller: a long text has enough else to draw. */
const SEGMENT_LINES = 200;

const HAS_WORD = /[\p{L}\p{N}]/u;

interface Line {
  text: string;
  /** The line's place in the HEAD text, or -1 for a changed line. */
  old: number;
  /** A line that was on show stays so until HEAD changes: nothing folds under the caret when a change is undone. */
  isShown: boolean;
  /** The id of the line's segment, or 0. */
  segment: number;
}

const newLine = (text: string): Line => ({ text, old: -1, isShown: false, segment: 0 });

let lastSegment = 0;

/**
 * Cuts the diff of a HEAD text and a text that is being edited into slices. Both texts have LF line ends. An edit
 * compares only the lines between the nearest unchanged ones around it, so that others keep their places.
 */
export class LiveLayout {
  private headLines: readonly string[] = [];
  private headHas: ReadonlySet<string> = new Set();
  /** If the text ends with a line end, the last line is an empty one, where people go on typing. */
  private lines: readonly Line[];
  private starts: number[] = [];
  /**
   * Whether an empty last line shows. Most texts end with a line end, and nobody misses the line after it. Who has just
   * typed that line end must see it.
   */
  private showsEnd: boolean;
  private slices: readonly DiffSlice[] = [];
  private readonly listeners = new Set<() => void>();

  constructor(
    private head: string,
    private text: string,
  ) {
    this.lines = text.split('\n').map(newLine);
    this.showsEnd = !text.endsWith('\n');
    this.measureFrom(0);
    this.setHeadLines();
    this.cut();
  }

  /** Calls the listener when the slices have changed. Returns what ends it. */
  subscribe = (listener: () => void): (() => void) => {
    this.listeners.add(listener);
    return () => this.listeners.delete(listener);
  };

  /** Returns the same list until the slices change, and the same objects for slices that stay as they are. */
  getSlices = (): readonly DiffSlice[] => this.slices;
  getText = (): string => this.text;
  getHead = (): string => this.head;

  /** How many lines show and have a number. */
  get lineCount(): number {
    return this.comparedCount + (this.hasEndLine && this.showsEnd ? 1 : 0);
  }

  lineStart(line: number): number {
    return this.starts[line] ?? this.text.length;
  }

  /** The line that a place of the text is in. */
  lineAt(offset: number): number {
    let [low, high] = [0, this.starts.length - 1];
    while (low < high) {
      const middle = (low + high + 1) >> 1;
      if (this.lineStart(middle) <= offset) low = middle;
      else high = middle - 1;
    }
    return low;
  }

  setText(text: string) {
    const before = this.text;
    if (text === before) return;
    const head = commonHead(before, text);
    const tail = commonTail(before, text, head);
    const from = this.lineAt(head);
    const to = this.lineAt(before.length - tail) + 1;
    const bottom = to < this.lines.length ? this.lineStart(to) - 1 : before.length;
    const replaced = this.lines.slice(from, to);
    const edited = carryLines(
      replaced,
      text.slice(this.lineStart(from), text.length - before.length + bottom).split('\n'),
    );
    const isNew = replaced.every((line) => line.old < 0) && !edited.some((line) => this.headHas.has(line.text));
    // An empty line may be the last one, which shows only at times.
    const movesNoCut =
      isNew && edited.length === replaced.length && [...replaced, ...edited].every((line) => line.text);
    this.text = text;
    this.showsEnd ||= !text.endsWith('\n');
    this.lines = [...this.lines.slice(0, from), ...edited, ...this.lines.slice(to)];
    this.measureFrom(from);
    if (movesNoCut) return;
    if (!isNew) this.compare(from, from + edited.length, true);
    this.cut(from);
  }

  /** Folds what hasn't changed since the new HEAD, but for the lines around the one with the caret. */
  setHead(text: string, caretLine = Number.NaN) {
    if (text === this.head) return;
    this.head = text;
    this.setHeadLines();
    for (const [index, line] of this.lines.entries()) line.isShown = Math.abs(index - caretLine) <= CONTEXT_LINES;
    this.cut(caretLine);
  }

  /** Shows the lines of a gap. */
  expand(key: string) {
    const gap = this.slices.find((slice) => slice.kind === 'gap' && slice.key === key);
    if (gap?.kind !== 'gap') return;
    for (const line of this.lines.slice(gap.startLine, gap.startLine + gap.count)) line.isShown = true;
    this.cut();
  }

  private get hasEndLine() {
    return this.lines.at(-1)?.text === '';
  }

  private get comparedCount() {
    return this.lines.length - (this.hasEndLine ? 1 : 0);
  }

  private setHeadLines() {
    const lines = this.head.split('\n');
    if (lines.at(-1) === '') lines.pop();
    this.headLines = lines;
    this.headHas = new Set(lines);
    for (const line of this.lines) line.old = -1;
    this.compare(0, this.lines.length, false);
  }

  private measureFrom(line: number) {
    let start = line > 0 ? this.lineStart(line - 1) + (this.lines[line - 1] as Line).text.length + 1 : 0;
    this.starts.length = this.lines.length;
    for (let index = line; index < this.lines.length; index++) {
      this.starts[index] = start;
      start += (this.lines[index] as Line).text.length + 1;
    }
  }

  /**
   * Finds these lines, and the changed ones beside them, in the HEAD text. An empty line that was typed among others
   * doesn't count as one of the empty lines removed there: the removed lines would jump around it until it has its
   * first letter.
   */
  private compare(from: number, to: number, isEdit: boolean) {
    const { lines, headLines } = this;
    const count = this.comparedCount;
    let top = from;
    while (top > 0 && oldOf(lines[top - 1]) < 0) top--;
    let bottom = Math.min(to, count);
    while (bottom < count && oldOf(lines[bottom]) < 0) bottom++;
    let old = top > 0 ? oldOf(lines[top - 1]) + 1 : 0;
    const oldEnd = bottom < count ? oldOf(lines[bottom]) : headLines.length;
    const compared = lines.slice(top, bottom);
    const changes = changesOf(
      headLines.slice(old, oldEnd),
      compared.map((line) => line.text),
    );
    const wasNew = compared.map((line) => line.old < 0);
    for (const line of lines.slice(top, Math.max(bottom, to))) line.old = -1;
    let place = 0;
    for (const [index, { same, removed, added }] of changes.entries()) {
      const run = compared.slice(place, place + same);
      const isBetween = index > 0 && removed + added > 0;
      const isChance =
        isEdit && isBetween && run.every((line, step) => wasNew[place + step] && !HAS_WORD.test(line.text));
      if (!isChance) for (const [step, line] of run.entries()) line.old = old + step;
      place += same + added;
      old += same + removed;
    }
  }

  /** Cuts the texts into slices again. Slices that stay as they are remain the same objects. */
  private cut(editedLine = -1) {
    const { lines, headLines } = this;
    const count = this.comparedCount;
    const pieces: (Piece | DeletionsSlice | GapSlice)[] = [];
    /** The first line that isn't in a slice yet. */
    let open = 0;
    const close = (end: number) => {
      if (end > open) pieces.push(...piecesOf(lines, open, end, editedLine));
      open = end;
    };

    let [line, old] = [0, 0];
    while (line < count || old < headLines.length) {
      let same = line;
      while (same < count && oldOf(lines[same]) < 0) same++;
      const oldSame = same < count ? oldOf(lines[same]) : headLines.length;
      if (oldSame > old) {
        close(line);
        pieces.push({ kind: 'deletions', id: -1 - old, firstLine: old, lineCount: oldSame - old });
      }
      for (const added of lines.slice(line, same)) added.isShown = true;
      let end = same;
      while (end < count && oldOf(lines[end]) === oldSame + end - same) end++;
      old = oldSame + end - same;
      const isLast = end === count && old === headLines.length;
      const hideFrom = same === 0 && oldSame === 0 ? 0 : same + CONTEXT_LINES;
      const hideTo = isLast ? end : end - CONTEXT_LINES;
      for (let index = same; index < end; index++) {
        const hidden = index < hideFrom ? 0 : hiddenFrom(lines, index, hideTo);
        if (hidden < LEAST_FOLDED_LINES) {
          (lines[index] as Line).isShown = true;
          continue;
        }
        close(index);
        const key = `${oldSame + index - same + 1}:${hidden}`;
        pieces.push({ kind: 'gap', key, startLine: index, count: hidden });
        for (const one of lines.slice(index, index + hidden)) one.segment = 0;
        open = index + hidden;
        index = open - 1;
      }
      line = end;
    }
    const showsEnd = this.showsEnd && this.hasEndLine && (count === 0 || lines[count - 1]?.isShown);
    close(showsEnd ? count + 1 : count);

    const slices = this.toSlices(pieces);
    if (areSame(slices, this.slices)) return;
    this.slices = slices;
    for (const listener of [...this.listeners]) listener();
  }

  private toSlices(pieces: readonly (Piece | DeletionsSlice | GapSlice)[]): DiffSlice[] {
    const known = new Map(this.slices.map((slice) => [idOf(slice), slice]));
    const taken = new Set(pieces.flatMap((piece) => ('isEdited' in piece && piece.isEdited ? [piece.segment] : [])));
    return pieces.map((piece) => {
      let slice: DiffSlice;
      if ('kind' in piece) slice = piece;
      else {
        const keepsId = piece.segment > 0 && (piece.isEdited || !taken.has(piece.segment));
        const id = keepsId ? piece.segment : ++lastSegment;
        taken.add(id);
        const lines = this.lines.slice(piece.start, piece.end);
        for (const line of lines) line.segment = id;
        const runs = runsOf(lines, this.comparedCount - piece.start);
        slice = { kind: 'segment', id, firstLine: piece.start, lineCount: lines.length, runs };
      }
      const before = known.get(idOf(slice));
      return before && isSameSlice(before, slice) ? before : slice;
    });
  }
}

const oldOf = (line: Line | undefined) => line?.old ?? -1;

/**
 * Returns the lines of a changed text. Unchanged lines remain the same objects, and a line that replaces another stays
 * in its segment.
 */
function carryLines(before: readonly Line[], after: readonly string[]): Line[] {
  const lines: Line[] = [];
  let place = 0;
  const changes = changesOf(
    before.map((line) => line.text),
    after,
  );
  for (const { same, removed, added } of changes) {
    for (const line of before.slice(place, place + same)) lines.push(line);
    place += same;
    for (let index = 0; index < added; index++) {
      const replaced = removed > 0 ? before[place + Math.min(index, removed - 1)] : undefined;
      lines.push({ ...(replaced ?? newLine('')), text: after[lines.length] as string, old: -1, isShown: true });
    }
    place += removed;
  }
  return lines;
}

/** Returns how many lines that follow each other were not on show yet. */
function hiddenFrom(lines: readonly Line[], from: number, to: number): number {
  let end = from;
  while (end < to && !lines[end]?.isShown) end++;
  return end - from;
}

/** Lines that become a segment. */
interface Piece {
  start: number;
  end: number;
  /** The id of the segment that they were in, or 0. */
  segment: number;
  isEdited: boolean;
}

/** Divides lines that follow each other into segments, if possible where they were divided before. */
function piecesOf(lines: readonly Line[], from: number, to: number, editedLine: number): Piece[] {
  const pieces: Piece[] = [];
  const isShort = to - from <= MOST_SEGMENT_LINES;
  for (let index = from; index < to; index++) {
    const { segment } = lines[index] as Line;
    const last = pieces.at(-1);
    const length = last ? last.end - last.start : 0;
    const isEdited = index === editedLine;
    const mayGrow = isShort || (segment === last?.segment && segment > 0);
    if (!last || length >= (mayGrow ? MOST_SEGMENT_LINES : SEGMENT_LINES)) {
      pieces.push({ start: index, end: index + 1, segment, isEdited });
      continue;
    }
    if (segment === last.segment || segment === 0 || last.segment === 0) {
      last.end = index + 1;
      last.segment ||= segment;
      last.isEdited ||= isEdited;
    } else pieces.push({ start: index, end: index + 1, segment, isEdited });
  }
  return joinSmall(pieces);
}

function joinSmall(pieces: readonly Piece[]): Piece[] {
  const joined: Piece[] = [];
  for (const piece of pieces) {
    const last = joined.at(-1);
    if (last && piece.end - last.start <= SEGMENT_LINES) {
      last.end = piece.end;
      if (piece.isEdited) last.segment = piece.segment;
      last.isEdited ||= piece.isEdited;
    } else joined.push(piece);
  }
  return joined;
}

/** Returns the runs of added and unchanged lines. An empty last line doesn't count as added. */
function runsOf(lines: readonly Line[], comparedCount: number): LineRun[] {
  const runs: LineRun[] = [];
  for (const [index, { old }] of lines.entries()) {
    const isAdded = old < 0 && index < comparedCount;
    const last = runs.at(-1);
    if (last?.isAdded === isAdded) last.lineCount += 1;
    else runs.push({ isAdded, lineCount: 1 });
  }
  return runs;
}

const idOf = (slice: DiffSlice) => (slice.kind === 'gap' ? slice.key : slice.id);

function isSameSlice(a: DiffSlice, b: DiffSlice): boolean {
  if (a.kind === 'gap') return b.kind === 'gap' && a.startLine === b.startLine;
  if (b.kind === 'gap' || a.firstLine !== b.firstLine || a.lineCount !== b.lineCount) return false;
  if (a.kind === 'deletions' || b.kind === 'deletions') return true;
  return (
    a.runs.length === b.runs.length &&
    a.runs.every((run, index) => run.isAdded === b.runs[index]?.isAdded && run.lineCount === b.runs[index].lineCount)
  );
}
