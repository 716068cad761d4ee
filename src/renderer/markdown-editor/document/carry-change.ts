import { commonHead, commonTail } from '@vorn/client-core/text/common-ends';
import { diffChars } from 'diff';

/** Texts that differ more than this are not compared letter by letter: that would take too long. */
const MAX_DIFFERENCES = 400;

/**
 * Applies to `source` the change from `from` to `to`. `source` and `from` say the same in different spellings, so it is
 * not certain where in `source` the change belongs. Returns all candidates, the most faithful first. Some may not say
 * what `to` does.
 */
export function* carryChange(source: string, from: string, to: string): Generator<string> {
  const start = commonHead(from, to);
  const end = commonTail(from, to, start);
  const written = to.slice(start, to.length - end);
  const placesOf = compareWith(source, from);
  const [firstStart, lastStart] = placesOf(start);
  const [firstEnd, lastEnd] = placesOf(from.length - end);
  // The first range keeps all that only the source has, like white space and escapes.
  const ranges = [
    [lastStart, firstEnd],
    [lastStart, lastEnd],
    [firstStart, firstEnd],
    [firstStart, lastEnd],
  ] as const;
  const tried = new Set<string>();
  for (const [first, last] of ranges)
    for (const text of [withoutEscapes(written), written]) {
      const changed = source.slice(0, first) + text + source.slice(last);
      if (first <= last && !tried.has(changed)) yield changed;
      tried.add(changed);
    }
}

export const withoutEscapes = (markdown: string) =>
  markdown
    .replace(/\\([!-/:-@[-`{-~])/g, '$1')
    // The writer's own references have at most four digits. People have typed the longer ones, which may be invalid.
    .replace(/&#x([\da-f]{1,4});/gi, (_, code) => String.fromCharCode(Number.parseInt(code, 16)));

/** Returns a function that maps a place in `from` to the first and the last place in `source` that it may stand for. */
function compareWith(source: string, from: string) {
  const sourceLines = source.split('\n');
  const fromLines = from.split('\n');
  if (sourceLines.length !== fromLines.length) return (position: number) => findPlace(source, from, position);
  return (position: number): [number, number] => {
    let line = 0;
    let before = 0;
    let left = position;
    while (left > (fromLines[line] as string).length) {
      left -= (fromLines[line] as string).length + 1;
      before += (sourceLines[line] as string).length + 1;
      line++;
    }
    const [first, last] = findPlace(sourceLines[line] as string, fromLines[line] as string, left);
    return [before + first, before + last];
  };
}

function findPlace(source: string, from: string, position: number): [number, number] {
  const start = commonHead(source, from);
  if (position < start) return [position, position];
  const end = commonTail(source, from, start);
  if (position > from.length - end)
    return [position + source.length - from.length, position + source.length - from.length];

  const changes = diffChars(from.slice(start, from.length - end), source.slice(start, source.length - end), {
    maxEditLength: MAX_DIFFERENCES,
  });
  let inFrom = start;
  let inSource = start;
  let first = -1;
  for (const { added, removed, value } of changes ?? []) {
    if (inFrom === position && first < 0) first = inSource;
    if (inFrom > position) break;
    if (added) inSource += value.length;
    else if (removed) inFrom += value.length;
    else if (inFrom + value.length > position) {
      const place = inSource + position - inFrom;
      return [first < 0 ? place : first, place];
    } else {
      inFrom += value.length;
      inSource += value.length;
    }
  }
  if (!changes) return position === start ? [start, start] : [source.length - end, source.length - end];
  return [first < 0 ? inSource : first, inSource];
}
