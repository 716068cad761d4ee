import { type RowKey, rowKindOf, rowSourceIds } from '@vorn/client-core/transcript/row-keys';
import { shallow } from 'zustand/shallow';
import { createKeptNames } from '../../components/ui/kept-names';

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
  const [nameRows, nameParts, nameTurns] = [
    createKeptNames<string>(),
    createKeptNames<number>(),
    createKeptNames<number>(),
  ];
  const keepRows = createKept<Row>(({ key }) => [key]);
  const keepParts = createKept<Part>(({ rows }) => rows);
  const keepTurns = createKept<Turn>(({ head, parts }) => [head, ...parts]);

  return (keys) => {
    // A change of the model has the id of the message that it precedes.
    const rowNames = nameRows(keys.map((key) => rowSourceIds(key).map((id) => rowKindOf(key) + id)));
    const rows = keepRows(keys.map((key, index) => ({ name: rowNames[index] as number, key })));

    const turns = cut(rows, isHead).map((all) => {
      const head = all[0] && isHead(all[0]) ? all[0] : null;
      // A row's name stays, and with it the part that it begins: no row changes its part.
      return { all, head, parts: cut(head ? all.slice(1) : all, ({ name }) => name % PART_ROWS === 0) };
    });
    const partNames = nameParts(turns.flatMap(({ parts }) => parts.map(namesOf)));
    const parts = keepParts(
      turns.flatMap((turn) => turn.parts).map((own, index) => ({ name: partNames[index] as number, rows: own })),
    );

    const turnNames = nameTurns(turns.map(({ all }) => namesOf(all)));
    let end = 0;
    return keepTurns(
      turns.map(({ head, parts: { length } }, index) => {
        end += length;
        return { name: turnNames[index] as number, head, parts: parts.slice(end - length, end) };
      }),
    );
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

const namesOf = (things: readonly Named[]) => things.map(({ name }) => name);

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
