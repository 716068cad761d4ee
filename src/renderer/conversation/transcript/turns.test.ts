import { encodeRowKey, type RowKey, type RowKind } from '@vorn/client-core/transcript/row-keys';
import { expect, test } from 'vitest';
import { createTurns, type Turn, turnsFrom } from './turns';

/** Returns the keys of rows that are written as "u1 t2+3 a4". */
const keysOf = (rows: string): RowKey[] =>
  rows.split(' ').map((row) => encodeRowKey(row.charAt(0) as RowKind, row.slice(1).split('+')));

const rowsOf = (turns: readonly Turn[]) =>
  turns.flatMap(({ head, parts }) => [...(head ? [head] : []), ...parts.flatMap(({ rows }) => rows)]);

const many = (from: number, to: number) =>
  Array.from({ length: to - from }, (_, index) => `a${from + index}`).join(' ');

test('turns and rows keep their names, whatever joins them', () => {
  const arrange = createTurns();
  const [first, second] = arrange(keysOf('t5+6 a7 u8 m9 a9')) as [Turn, Turn];
  expect([first.head, second.head?.key]).toEqual([null, 'u:8']);
  expect(new Set(rowsOf([first, second]).map(({ name }) => name)).size).toBe(5);

  // Older calls merge into the first row, its turn gets the message that heads it, and the agent goes on below.
  const later = arrange(keysOf('u1 a2 u3 t4+5+6 a7 u8 m9 a9 t10'));
  expect(later.map(({ head }) => head?.key)).toEqual(['u:1', 'u:3', 'u:8']);
  expect(later.slice(1).map(({ name }) => name)).toEqual([first.name, second.name]);
  const names = new Map(rowsOf(later).map(({ key, name }) => [key, name]));
  expect(names.get(keysOf('t4+5+6')[0] as RowKey)).toBe(first.parts[0]?.rows[0]?.name);
  expect(new Set(names.values()).size).toBe(9);
});

test('parts of some twenty rows stay while rows come in above and below, and unchanged ones are the same objects', () => {
  const arrange = createTurns();
  const partsOf = (rows: string) => arrange(keysOf(rows)).flatMap(({ parts }) => parts);
  let before = partsOf(many(500, 600));
  for (let step = 1; step <= 40; step++) {
    const after = partsOf(many(500 - 7 * step, 600 + step));
    const same = before.filter((part) => after.includes(part));
    expect(same.length).toBeGreaterThanOrEqual(before.length - 2); // the first and the last may have grown
    const partOf = new Map(after.flatMap(({ name, rows }) => rows.map((row) => [row.name, name])));
    for (const { name, rows } of before)
      expect(new Set(rows.map((row) => partOf.get(row.name)))).toEqual(new Set([name]));
    expect(Math.max(...after.map(({ rows }) => rows.length))).toBeLessThan(40);
    before = after;
  }
});

test('leaves out rows at the beginning and keeps the names of the rest', () => {
  const keys = keysOf(`a0 u1 ${many(2, 50)} u50 a51 u52`);
  const turns = createTurns()(keys);
  const nameOf = new Map(turns.map((turn) => [turn.parts.at(-1)?.name ?? turn.head?.key, turn.name]));
  for (let start = 0; start <= keys.length; start++) {
    const rest = turnsFrom(turns, start);
    expect(rowsOf(rest).map(({ key }) => key)).toEqual(keys.slice(start));
    for (const turn of rest) expect(turn.name).toBe(nameOf.get(turn.parts.at(-1)?.name ?? turn.head?.key));
  }
  expect(turnsFrom(turns, 0)).toEqual(turns);
});
