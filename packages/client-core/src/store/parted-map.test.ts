/*
 * Checks a parted map against a plain one, and that changes leave the earlier version intact.
 */
import { expect, test } from 'vitest';
import { PartedMap } from './parted-map';

test('holds what a map of the same entries holds, and leaves earlier versions alone', () => {
  const entries = Array.from({ length: 300 }, (_, index) => [`id-${index}`, index] as const);
  const first = PartedMap.of(entries);
  const second = first
    .with([
      ['id-7', -7],
      ['new', 1],
    ])
    .without('id-8')
    .without('unknown');
  // The parts yield another order than `entries`: 'id-110' follows 'id-10', as both end in '10'.
  expect(new Map(first)).toEqual(new Map(entries));
  expect(first.size).toBe(300);
  // One key was added and one removed, so the size is 300 again.
  expect([second.size, second.get('id-7'), second.has('id-8'), second.has('new')]).toEqual([300, -7, false, true]);
  expect([first.get('id-7'), first.has('id-8'), first.has('new')]).toEqual([7, true, false]);
  expect(second.without('unknown')).toBe(second);
  expect([...second.keys()].map((key) => second.get(key))).toEqual([...second.values()]);
});
