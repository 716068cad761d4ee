import { breakLoneCarriageReturns } from '@vorn/client-core/text/line-endings';
import { diffArrays } from 'diff';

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

/**
 * Returns how one text became another, from its beginning to its end. It takes about as long as splitting the texts,
 * however much they differ: lines that both have just once divide them into small pieces.
 */
export function changesOf(before: readonly string[], after: readonly string[]): LineChange[] {
  const changes: LineChange[] = [{ same: 0, removed: 0, added: 0 }];
  compare(before, after, (kind, count) => {
    const last = changes.at(-1) as LineChange;
    if (count === 0) return;
    if (kind === 'same' && last.removed + last.added > 0) changes.push({ same: count, removed: 0, added: 0 });
    else last[kind] += count;
  });
  return changes;
}

type Report = (kind: keyof LineChange, count: number) => void;

function compare(before: readonly string[], after: readonly string[], report: Report) {
  const shorter = Math.min(before.length, after.length);
  let head = 0;
  while (head < shorter && before[head] === after[head]) head++;
  let tail = 0;
  while (tail < shorter - head && before.at(-1 - tail) === after.at(-1 - tail)) tail++;
  report('same', head);
  compareMiddle(before.slice(head, before.length - tail), after.slice(head, after.length - tail), report);
  report('same', tail);
}

function compareMiddle(before: readonly string[], after: readonly string[], report: Report) {
  const known = new Set(before);
  if (!after.some((line) => known.has(line))) {
    report('removed', before.length);
    report('added', after.length);
    return;
  }
  const landmarks = landmarksOf(before, after);
  if (landmarks.length === 0) return comparePiece(before, after, report);
  let [start, newStart] = [0, 0];
  for (const [place, newPlace] of [...landmarks, [before.length, after.length] as const]) {
    if (place > start || newPlace > newStart)
      compare(before.slice(start, place), after.slice(newStart, newPlace), report);
    if (place < before.length) report('same', 1);
    [start, newStart] = [place + 1, newPlace + 1];
  }
}

/** A piece with more edits than this counts as replaced, since the time to find them grows with their square. */
const MAX_EDITS = 100;

function comparePiece(before: readonly string[], after: readonly string[], report: Report) {
  const parts = diffArrays([...before], [...after], { maxEditLength: MAX_EDITS });
  if (!parts) {
    report('removed', before.length);
    report('added', after.length);
  }
  for (const { added, removed, count } of parts ?? []) report(added ? 'added' : removed ? 'removed' : 'same', count);
}

type Landmark = readonly [place: number, newPlace: number];

/** Returns lines that occur once in each text: as many as possible that have the same order in both. */
function landmarksOf(before: readonly string[], after: readonly string[]): Landmark[] {
  const places = onlyPlaces(before);
  const newPlaces = onlyPlaces(after);
  /** The best chain found so far for each length: the one that ends first. */
  const chains: Chain[] = [];
  for (const [line, place] of places) {
    const newPlace = newPlaces.get(line) ?? -1;
    if (place < 0 || newPlace < 0) continue;
    let [low, high] = [0, chains.length];
    while (low < high) {
      const middle = (low + high) >> 1;
      if ((chains[middle] as Chain).newPlace < newPlace) low = middle + 1;
      else high = middle;
    }
    chains[low] = { place, newPlace, previous: chains[low - 1] };
  }
  const landmarks: Landmark[] = [];
  for (let chain = chains.at(-1); chain; chain = chain.previous) landmarks.push([chain.place, chain.newPlace]);
  return landmarks.reverse();
}

interface Chain {
  place: number;
  newPlace: number;
  previous: Chain | undefined;
}

/** Where each line stands, or -1 if it stands in several places; in the order of the text. */
function onlyPlaces(lines: readonly string[]) {
  const places = new Map<string, number>();
  for (const [place, line] of lines.entries()) places.set(line, places.has(line) ? -1 : place);
  return places;
}
