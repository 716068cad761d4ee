import { firstIndex } from './first-index';

/** A part of one list, and the different part of the other list that is in its place. */
export interface Difference {
  from: number;
  to: number;
  otherFrom: number;
  otherTo: number;
}

/** How many removed and added items are matched exactly between two anchors. More of them count as one difference. */
const MOST_EDITS = 250;

/**
 * Returns where two lists differ, in order. Items that both lists have just once divide them into small parts, so even
 * long texts take little time. The `diff` package would match these parts alike, but takes two to three times as long.
 */
export function listDifferences(list: readonly string[], other: readonly string[]): Difference[] {
  const whole = withoutCommonEnds(list, other, { from: 0, to: list.length, otherFrom: 0, otherTo: other.length });
  // From here on the items are numbers, which are compared faster than texts. -1 is an item that only `other` has.
  const numbers = new Map<string, number>();
  const a = new Int32Array(list.length);
  for (let at = whole.from; at < whole.to; at++) {
    const item = list[at] as string;
    const number = numbers.get(item) ?? numbers.size;
    if (number === numbers.size) numbers.set(item, number);
    a[at] = number;
  }
  const b = new Int32Array(other.length);
  let hasCommon = false;
  for (let at = whole.otherFrom; at < whole.otherTo; at++) {
    b[at] = numbers.get(other[at] as string) ?? -1;
    hasCommon ||= b[at] !== -1;
  }
  if (!hasCommon) return isEmpty(whole) ? [] : [whole];
  const found: Difference[] = [];
  // A stack, since a long list has more parts than functions can nest.
  const open = [whole];
  for (let part = open.pop(); part; part = open.pop()) {
    const rest = withoutCommonEnds(a, b, part);
    if (isEmpty(rest)) continue;
    const parts = rest.from === rest.to || rest.otherFrom === rest.otherTo ? null : betweenAnchors(a, b, rest);
    if (parts) open.push(...parts.reverse());
    else found.push(...shortestEdit(a, b, rest));
  }
  return found;
}

const isEmpty = ({ from, to, otherFrom, otherTo }: Difference) => from === to && otherFrom === otherTo;

function withoutCommonEnds<Item>(a: ArrayLike<Item>, b: ArrayLike<Item>, part: Difference): Difference {
  let { from, to, otherFrom, otherTo } = part;
  while (from < to && otherFrom < otherTo && a[from] === b[otherFrom]) {
    from += 1;
    otherFrom += 1;
  }
  while (from < to && otherFrom < otherTo && a[to - 1] === b[otherTo - 1]) {
    to -= 1;
    otherTo -= 1;
  }
  return { from, to, otherFrom, otherTo };
}

/** Divides the part at its anchors: items that both lists have exactly once, in the same order. Null when there are none. */
function betweenAnchors(a: Int32Array, b: Int32Array, part: Difference): Difference[] | null {
  const places = new Map<number, { at: number; otherAt: number }>();
  const MANY = -2;
  for (let at = part.from; at < part.to; at++) {
    const item = a[at] as number;
    places.set(item, { at: places.has(item) ? MANY : at, otherAt: -1 });
  }
  for (let otherAt = part.otherFrom; otherAt < part.otherTo; otherAt++) {
    const place = places.get(b[otherAt] as number);
    if (place) place.otherAt = place.otherAt === -1 ? otherAt : MANY;
  }
  const once = [...places.values()].filter(({ at, otherAt }) => at >= 0 && otherAt >= 0);
  const anchors = longestRising(once);
  if (anchors.length === 0) return null;
  const parts: Difference[] = [];
  let { from, otherFrom } = part;
  for (const { at, otherAt } of anchors) {
    parts.push({ from, to: at, otherFrom, otherTo: otherAt });
    from = at + 1;
    otherFrom = otherAt + 1;
  }
  parts.push({ ...part, from, otherFrom });
  return parts;
}

/** Returns the longest sequence of places that is in the order of both `at` and `otherAt`. */
function longestRising<Place extends { otherAt: number }>(places: readonly Place[]): Place[] {
  /** The best last place for each length, and what comes before each place. */
  const lasts: Place[] = [];
  const before = new Map<Place, Place | undefined>();
  for (const place of places) {
    const index = firstIndex(lasts, ({ otherAt }) => otherAt >= place.otherAt);
    before.set(place, lasts[index - 1]);
    lasts[index] = place;
  }
  const rising: Place[] = [];
  for (let place = lasts.at(-1); place; place = before.get(place)) rising.push(place);
  return rising.reverse();
}

/** Returns the differences with the fewest removed and added items, by the algorithm of E. W. Myers. */
function shortestEdit(a: Int32Array, b: Int32Array, part: Difference): Difference[] {
  const length = part.to - part.from;
  const otherLength = part.otherTo - part.otherFrom;
  /** How far each number of edits reaches on each diagonal. -1 where the edits would lead out of a list. */
  const reach: Int32Array[] = [];
  const reached = (edits: number, diagonal: number) => (reach[edits] as Int32Array)[diagonal + edits + 1] as number;

  /** Whether the last of this number of edits on a diagonal removes an item. Otherwise, it adds one. */
  const doesGo = (edits: number, diagonal: number) => {
    const going = reached(edits - 1, diagonal - 1);
    const coming = reached(edits - 1, diagonal + 1);
    const canCome = coming >= 0 && coming - diagonal <= otherLength;
    return going >= 0 && going < length && !(canCome && coming > going);
  };
  const afterEdit = (edits: number, diagonal: number) => {
    if (edits === 0) return 0;
    if (doesGo(edits, diagonal)) return reached(edits - 1, diagonal - 1) + 1;
    const coming = reached(edits - 1, diagonal + 1);
    return coming - diagonal <= otherLength ? coming : -1;
  };

  const traceBack = () => {
    const found: Difference[] = [];
    let diagonal = length - otherLength;
    for (let edits = reach.length - 1; edits > 0; edits--) {
      const end = afterEdit(edits, diagonal);
      const to = part.from + end;
      const otherTo = part.otherFrom + end - diagonal;
      const isGoing = doesGo(edits, diagonal);
      const from = isGoing ? to - 1 : to;
      const otherFrom = isGoing ? otherTo : otherTo - 1;
      const next = found.at(-1);
      if (next?.from === to && next.otherFrom === otherTo) Object.assign(next, { from, otherFrom });
      else found.push({ from, to, otherFrom, otherTo });
      diagonal += isGoing ? -1 : 1;
    }
    return found.reverse();
  };

  for (let edits = 0; edits <= Math.min(length + otherLength, MOST_EDITS); edits++) {
    const farthest = new Int32Array(2 * edits + 3).fill(-1); // with one more diagonal on both sides
    reach.push(farthest);
    for (let diagonal = -edits; diagonal <= edits; diagonal += 2) {
      let at = afterEdit(edits, diagonal);
      if (at < 0) continue;
      while (at < length && at - diagonal < otherLength && a[part.from + at] === b[part.otherFrom + at - diagonal])
        at++;
      farthest[diagonal + edits + 1] = at;
      if (at === length && at - diagonal === otherLength) {
        const kept = (length + otherLength - edits) / 2;
        return differencesInPlace(a, b, part, kept) ?? traceBack();
      }
    }
  }
  return differencesInPlace(a, b, part, 0) ?? [part];
}

/** Compares items at the same places, which is better where many are equal. Null if that keeps fewer than `least`. */
function differencesInPlace(a: Int32Array, b: Int32Array, part: Difference, least: number): Difference[] | null {
  const length = part.to - part.from;
  if (length !== part.otherTo - part.otherFrom) return null;
  const found: Difference[] = [];
  let kept = 0;
  for (let i = 0; i < length; i++) {
    const [from, otherFrom] = [part.from + i, part.otherFrom + i];
    const latest = found.at(-1);
    if (a[from] === b[otherFrom]) kept += 1;
    else if (latest?.to === from) Object.assign(latest, { to: from + 1, otherTo: otherFrom + 1 });
    else found.push({ from, to: from + 1, otherFrom, otherTo: otherFrom + 1 });
  }
  return kept >= least ? found : null;
}
