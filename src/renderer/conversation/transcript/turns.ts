import { type RowKey, rowKindOf, rowSourceIds } from '@vorn/client-core/transcript/row-keys';
import { shallow } from 'zustand/shallow';

interface Named {
  /** For React: it stays while the thing does, whatever joins it. */
  name: number;
}

export interface Row extends Named {
  key: RowKey;
}

/**
 * Some twenty rows. The browser skips the layout of parts that are out of view: skipping whole turns alone would make each
 * new word cost as much as its turn is long, and skipping single rows would make each frame slower.
 */
export interface Part extends Named {
  rows: readonly Row[];
}

/** What a user said, and all that followed. */
export interface Turn extends Named {
  /** Null while the message is not loaded, or not painted yet. */
  head: Row | null;
  parts: readonly Part[];
}

const PART_ROWS = 20;

/**
 * Makes a function that arranges a transcript. Older rows come in above and new ones below, and each may join what is
 * there already: names, and with them the page's elements, stay, and what did not change is the same object.
 */
export function createTurns(): (keys: readonly RowKey[]) => readonly Turn[] {
  let rows: readonly Row[] = [];
  let rowCount = 0;
  const [nameParts, nameTurns] = [createGroupNames(), createGroupNames()];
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

    const turns = cut(rows, isHead).map((all) => {
      const head = all[0] && isHead(all[0]) ? all[0] : null;
      // A row's name stays, and with it the part that it begins: no row changes its part.
      return { all, head, parts: cut(head ? all.slice(1) : all, ({ name }) => name % PART_ROWS === 0) };
    });
    const parts = keepParts(nameParts(turns.flatMap((turn) => turn.parts)).map(([name, own]) => ({ name, rows: own })));
    let place = 0;
    return keepTurns(
      nameTurns(turns.map(({ all }) => all)).map(([name], index) => {
        const { head = null, parts: own = [] } = turns[index] ?? {};
        place += own.length;
        return { name, head, parts: parts.slice(place - own.length, place) };
      }),
    );
  };
}

/** How many rows at the beginning and at the end are as they were. A transcript rarely changes anywhere else. */
function unchangedEnds(rows: readonly Row[], keys: readonly RowKey[]): [start: number, end: number] {
  const most = Math.min(rows.length, keys.length);
  let start = 0;
  while (start < most && rows[start]?.key === keys[start]) start++;
  let end = 0;
  while (end < most - start && rows.at(-1 - end)?.key === keys.at(-1 - end)) end++;
  return [start, end];
}

/** A row keeps its name while any of its messages is left. */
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

/** A change of the model has the id of the message that it precedes. */
const idsOf = (key: RowKey) => rowSourceIds(key).map((id) => rowKindOf(key) + id);

/** The same for groups of rows. */
function createGroupNames() {
  /** By the row's name. Names count up, and none comes back. */
  const groupOf: number[] = [];
  let count = 0;
  return (groups: readonly (readonly Row[])[]): [name: number, rows: readonly Row[]][] => {
    const taken = new Set<number>();
    return groups.map((rows) => {
      const known = rows.find((row) => groupOf[row.name] !== undefined && !taken.has(groupOf[row.name] as number));
      const name = known ? (groupOf[known.name] as number) : ++count;
      taken.add(name);
      for (const row of rows) groupOf[row.name] = name;
      return [name, rows];
    });
  };
}

/** Leaves out so many rows at the beginning. */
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

/** Begins a new list at each thing that starts one. */
function cut<Thing>(things: readonly Thing[], isStart: (thing: Thing) => boolean): Thing[][] {
  const lists: Thing[][] = [];
  for (const thing of things) {
    const last = lists.at(-1);
    if (last && !isStart(thing)) last.push(thing);
    else lists.push([thing]);
  }
  return lists;
}

/** Makes a function that returns what holds the same as before as the object that it was. */
function createKept<Thing extends Named>(
  contentOf: (thing: Thing) => readonly unknown[],
): (things: readonly Thing[]) => readonly Thing[] {
  let latest = new Map<number, Thing>();
  return (things) => {
    const kept = things.map((thing) => {
      const before = latest.get(thing.name);
      return before && shallow(contentOf(before), contentOf(thing)) ? before : thing;
    });
    latest = new Map(kept.map((thing) => [thing.name, thing]));
    return kept;
  };
}
