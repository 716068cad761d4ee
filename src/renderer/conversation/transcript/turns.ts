import { areSame } from '@vorn/client-core/store/are-same';
import { type RowKey, rowKindOf, rowSourceIds } from '@vorn/client-core/transcript/row-keys';
import { createKeptNames } from '../../components/ui/kept-names';
import { cutAt, cutIntoParts } from '../../components/ui/row-parts';

interface Named {
  /** The React key. It stays while the row, part or turn does, whatever joins it. */
  name: number;
}

export interface Row extends Named {
  key: RowKey;
}

/**
 * Some twenty rows. The browser skips the layout of parts that are out of view. With whole turns instead, each new word
 * would cost more in a longer turn; with single rows, each frame would.
 */
export interface Part extends Named {
  rows: readonly Row[];
}

/** A message of the user, and all that followed it. */
export interface Turn extends Named {
  /** Null while the message is not loaded, or not painted yet. */
  head: Row | null;
  parts: readonly Part[];
}

/**
 * Makes a function that arranges the rows of a transcript in turns. Older rows come in above and new ones below, and
 * each may join what is there already. Names stay, and with them the page's elements. What did not change is the same
 * object.
 */
export function createTurns(): (keys: readonly RowKey[]) => readonly Turn[] {
  let rows: readonly Row[] = [];
  let rowCount = 0;
  const [nameParts, nameTurns] = [createKeptNames<number>(), createKeptNames<number>()];
  const keepParts = createKept<Part>(({ rows }) => rows);
  const keepTurns = createKept<Turn>(({ head, parts }) => [head, ...parts]);

  return (keys) => {
    const [start, end] = unchangedEnds(rows, keys);
    const changed = renameRows(
      rows.slice(start, rows.length - end),
      keys.slice(start, keys.length - end),
      () => ++rowCount,
    );
    rows = [...rows.slice(0, start), ...changed, ...rows.slice(rows.length - end)];

    const turns = cutAt(rows, isHead);
    const turnNames = nameTurns(turns.map(namesOf));
    const heads = turns.map(([first]) => (first && isHead(first) ? first : null));
    const partsOfTurns = turns.map((turn, index) => cutIntoParts(heads[index] ? turn.slice(1) : turn));
    const partNames = nameParts(partsOfTurns.flat().map(namesOf));
    const parts = keepParts(partsOfTurns.flat().map((own, index) => ({ name: partNames[index] as number, rows: own })));
    let place = 0;
    return keepTurns(
      partsOfTurns.map(({ length }, index) => {
        place += length;
        return {
          name: turnNames[index] as number,
          head: heads[index] ?? null,
          parts: parts.slice(place - length, place),
        };
      }),
    );
  };
}

const namesOf = (rows: readonly Row[]) => rows.map(({ name }) => name);

/**
 * Returns how many rows at the beginning and at the end have not changed. A transcript rarely changes anywhere else.
 */
function unchangedEnds(rows: readonly Row[], keys: readonly RowKey[]): [start: number, end: number] {
  const most = Math.min(rows.length, keys.length);
  let start = 0;
  while (start < most && rows[start]?.key === keys[start]) start++;
  let end = 0;
  while (end < most - start && rows.at(-1 - end)?.key === keys.at(-1 - end)) end++;
  return [start, end];
}

/** Names the rows. A row keeps its name while any of its messages is left. */
function renameRows(before: readonly Row[], keys: readonly RowKey[], newName: () => number): Row[] {
  const known = new Map(before.flatMap((row) => idsOf(row.key).map((id) => [id, row])));
  const taken = new Set<Row>();
  return keys.map((key) => {
    const same =
      known.size > 0 &&
      idsOf(key)
        .flatMap((id) => known.get(id) ?? [])
        .find((row) => !taken.has(row));
    if (!same) return { name: newName(), key };
    taken.add(same);
    return same.key === key ? same : { name: same.name, key };
  });
}

/** The row of a change of the model has the id of the message after it, so the row's kind is part of the id. */
const idsOf = (key: RowKey) => rowSourceIds(key).map((id) => rowKindOf(key) + id);

/** Returns the turns without this many rows at the beginning. */
export function turnsFrom(turns: readonly Turn[], start: number): readonly Turn[] {
  let missing = start;
  for (const [index, turn] of turns.entries()) {
    if (missing === 0) return turns.slice(index);
    const { head, parts, ...rest } = turn;
    if (head) missing--;
    for (const [place, part] of parts.entries()) {
      if (missing >= part.rows.length) {
        missing -= part.rows.length;
        continue;
      }
      const first = missing > 0 ? { ...part, rows: part.rows.slice(missing) } : part;
      return [{ ...rest, head: null, parts: [first, ...parts.slice(place + 1)] }, ...turns.slice(index + 1)];
    }
  }
  return [];
}

const isHead = ({ key }: Row) => rowKindOf(key) === 'u';

/** Makes a function that returns a list with each unchanged thing as the same object as before. */
function createKept<Thing extends Named>(
  contentOf: (thing: Thing) => readonly unknown[],
): (things: readonly Thing[]) => readonly Thing[] {
  let latest = new Map<number, Thing>();
  return (things) => {
    const kept = things.map((thing) => {
      const before = latest.get(thing.name);
      return before && areSame(contentOf(before), contentOf(thing)) ? before : thing;
    });
    latest = new Map(kept.map((thing) => [thing.name, thing]));
    return kept;
  };
}
