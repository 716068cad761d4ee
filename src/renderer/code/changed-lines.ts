import { breakLoneCarriageReturns } from '@vorn/client-core/text/line-endings';
import { listDifferences } from '@vorn/client-core/text/list-differences';

/** Some lines that both texts have, and after them those that only one has. */
export interface LineChange {
  same: number;
  removed: number;
  added: number;
}

/** Returns the lines of a text. A line break at its end begins no further line. */
export function linesOf(text: string): string[] {
  const lines = breakLoneCarriageReturns(text).split('\n');
  if (lines.at(-1) === '') lines.pop();
  return lines;
}

interface TextChange {
  before: readonly string[];
  after: readonly string[];
  changes: readonly LineChange[];
}

let latest: { texts: readonly [before: string, after: string]; change: TextChange } | undefined;

/**
 * Returns how `before` became `after`. The latest answer is remembered, since changes are often shown right after they
 * were counted.
 */
export function changeOf(before: string, after: string): TextChange {
  if (latest?.texts[0] === before && latest.texts[1] === after) return latest.change;
  const change = { before: linesOf(before), after: linesOf(after) };
  latest = { texts: [before, after], change: { ...change, changes: changesOf(change.before, change.after) } };
  return latest.change;
}

/** Returns how one text became another, from its beginning to its end. */
export function changesOf(before: readonly string[], after: readonly string[]): LineChange[] {
  const changes: LineChange[] = [];
  let line = 0;
  for (const { from, to, otherFrom, otherTo } of listDifferences(before, after)) {
    changes.push({ same: from - line, removed: to - from, added: otherTo - otherFrom });
    line = to;
  }
  if (line < before.length || changes.length === 0) changes.push({ same: before.length - line, removed: 0, added: 0 });
  return changes;
}
