/** What stands at these places of one list has taken the place of what stands at those of the other. */
export interface Difference {
  from: number;
  to: number;
  otherFrom: number;
  otherTo: number;
}

/** How many items may have come or gone between two that both lists have once. More of them count as one difference. */
const MOST_EDITS = 250;

/** Returns where two lists differ, in order. */
export function listDifferences(list: readonly string[], other: readonly string[]): Difference[] {
  const numbers = new Map<string, number>();
  const numbered = (items: readonly string[]) =>
    Int32Array.from(items, (item) => {
      const number = numbers.get(item) ?? numbers.size;
      if (number === numbers.size) numbers.set(item, number);
      return number;
    });
  const found: Difference[] = [];
  const a = numbered(list);
  const b = numbered(other);
  // A stack, since a long list has more parts than functions can nest.
  const open: Difference[] = [{ from: 0, to: a.length, otherFrom: 0, otherTo: b.length }];
  for (let part = open.pop(); part; part = open.pop()) {
    const rest = withoutCommonEnds(a, b, part);
    if (rest.from === rest.to && rest.otherFrom === rest.otherTo) continue;
    const parts = rest.from === rest.to || rest.otherFrom === rest.otherTo ? null : betweenAnchors(a, b, rest);
    if (parts) open.push(...parts.reverse());
    else found.push(...shortestEdit(a, b, rest));
  }
  return found;
}

function withoutCommonEnds(a: Int32Array, b: Int32Array, part: Difference): Difference {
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

/** What both have exactly once, and in the same order, belongs together. Null when there is nothing like it. */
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

/** Of places in the order of `at`, the most that are also in the order of `otherAt`. */
function longestRising<Place extends { otherAt: number }>(places: readonly Place[]): Place[] {
  /** The best last place for each length, and what comes before each place. */
  const lasts: Place[] = [];
  const before = new Map<Place, Place | undefined>();
  for (const place of places) {
    let low = 0;
    let high = lasts.length;
    while (low < high) {
      const middle = (low + high) >> 1;
      if ((lasts[middle] as Place).otherAt < place.otherAt) low = middle + 1;
      else high = middle;
    }
    before.set(place, lasts[low - 1]);
    lasts[low] = place;
  }
  const rising: Place[] = [];
  for (let place = lasts.at(-1); place; place = before.get(place)) rising.push(place);
  return rising.reverse();
}

/** The fewest items that have to go and come, after E. W. Myers. */
function shortestEdit(a: Int32Array, b: Int32Array, part: Difference): Difference[] {
  const length = part.to - part.from;
  const otherLength = part.otherTo - part.otherFrom;
  /** By the number of edits, and then by diagonal, how far one gets with them; -1 where they lead out of a list. */
  const reach: Int32Array[] = [];
  const reached = (edits: number, diagonal: number) => (reach[edits] as Int32Array)[diagonal + edits + 1] as number;

  /** Whether the last of so many edits on a diagonal is an item that goes, not one that comes. */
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

/** Among many alike, those at the same place belong together, if that keeps no fewer of them. */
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
