import { changeOf, type LineChange } from './changed-lines';

/** Lines that follow each other and are all new, all gone or all in both texts. */
export interface DiffRun {
  kind: keyof LineChange;
  text: string;
  lineCount: number;
  /** The place of the first one in its text: the old one for lines that are gone. */
  line: number;
}

export interface DiffSection {
  runs: DiffRun[];
  lineCount: number;
}

/** Unchanged lines that are left out. */
export interface DiffGap {
  line: number;
  hidden: number;
}

/** How many unchanged lines stand around a change. */
const CONTEXT_LINES = 4;
/** So many are drawn at a time. */
const SECTION_LINES = 20;

/** Returns what a diff shows, from top to bottom. Gaps that begin at one of the lines in `opened` are shown as well. */
export function diffSections(
  before: string,
  after: string,
  opened: ReadonlySet<number> = new Set(),
): (DiffSection | DiffGap)[] {
  const { before: oldLines, after: newLines, changes } = changeOf(before, after);
  const parts: (DiffSection | DiffGap)[] = [];

  function show(kind: DiffRun['kind'], lines: readonly string[], from: number, to: number) {
    for (let line = from; line < to; ) {
      let last = parts.at(-1);
      if (!last || 'hidden' in last || last.lineCount === SECTION_LINES) {
        last = { runs: [], lineCount: 0 };
        parts.push(last);
      }
      const end = Math.min(to, line + SECTION_LINES - last.lineCount);
      last.runs.push({ kind, text: lines.slice(line, end).join('\n'), lineCount: end - line, line });
      last.lineCount += end - line;
      line = end;
    }
  }

  let [old, now] = [0, 0];
  for (const [index, { same, removed, added }] of changes.entries()) {
    const end = now + same;
    const hideFrom = index === 0 ? now : now + CONTEXT_LINES;
    const hideTo = removed + added === 0 ? end : end - CONTEXT_LINES;
    if (hideTo - hideFrom > 1 && changes.length + removed + added > 1 && !opened.has(hideFrom)) {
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
