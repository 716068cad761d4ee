import { changeOf, type LineChange } from './changed-lines';
import { CONTEXT_LINES, type DiffGap, LEAST_FOLDED_LINES } from './folded-lines';

/** Lines that follow each other and are all new, all gone or all in both texts. */
export interface DiffRun {
  kind: keyof LineChange;
  text: string;
  lineCount: number;
  /** The index of the first line in its text. For removed lines, that is the old text. */
  line: number;
  /** The number beside the first line. */
  number: number;
  /** Whether the patch says that the last line ends its file without a line break. */
  isUnended?: boolean;
}

export interface DiffSection {
  runs: DiffRun[];
  /** About how many rows it takes up on the screen. The exact number depends on the width, since long lines wrap. */
  rowCount: number;
}

export type DiffPart = DiffSection | DiffGap;

/** How many rows are drawn as one section. */
const SECTION_ROWS = 20;
/** A line counts as one row for each piece of this length. Lines that people write are mostly shorter. */
const ROW_CHARS = 200;
export const rowsOf = (line = '') => Math.ceil((line.length || 1) / ROW_CHARS);

/** Appends the lines between two indexes of their text to the parts of a diff. */
export function addRun(
  parts: DiffPart[],
  kind: DiffRun['kind'],
  lines: readonly string[],
  [from, to]: readonly [number, number],
  number: number,
) {
  for (let line = from; line < to; ) {
    let last = parts.at(-1);
    if (!last || 'hidden' in last || last.rowCount >= SECTION_ROWS) {
      last = { runs: [], rowCount: 0 };
      parts.push(last);
    }
    const first = line;
    for (; line < to && last.rowCount < SECTION_ROWS; line++) {
      last.rowCount += rowsOf(lines[line]);
    }
    const text = lines.slice(first, line).join('\n');
    last.runs.push({ kind, text, lineCount: line - first, line: first, number: number + first - from });
  }
}

/**
 * Returns what a diff shows, from top to bottom, with numbers that begin at `startLine`. Gaps that begin at one of the
 * lines in `opened` are shown as well.
 */
export function diffSections(
  before: string,
  after: string,
  startLine = 1,
  opened: ReadonlySet<number> = new Set(),
): DiffPart[] {
  const { before: oldLines, after: newLines, changes } = changeOf(before, after);
  const parts: DiffPart[] = [];
  const show = (kind: DiffRun['kind'], lines: readonly string[], from: number, to: number) =>
    addRun(parts, kind, lines, [from, to], startLine + from);

  let [old, now] = [0, 0];
  for (const [index, { same, removed, added }] of changes.entries()) {
    const end = now + same;
    const hideFrom = index === 0 ? now : now + CONTEXT_LINES;
    const hideTo = removed + added === 0 ? end : end - CONTEXT_LINES;
    if (hideTo - hideFrom >= LEAST_FOLDED_LINES && changes.length + removed + added > 1 && !opened.has(hideFrom)) {
      show('same', newLines, now, hideFrom);
      parts.push({ line: hideFrom, hidden: hideTo - hideFrom });
      show('same', newLines, hideTo, end);
    } else show('same', newLines, now, end);
    old += same;
    show('removed', oldLines, old, old + removed);
    show('added', newLines, end, end + added);
    old += removed;
    now = end + added;
  }
  return parts;
}
