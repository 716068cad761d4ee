import { QueuedMessageInfoSchema } from '@vorn/gateway-api/queued-message';
import { expect, test } from 'vitest';
import {
  applyTrayPatch,
  drainOrder,
  optimisticQueuedRow,
  optimisticSteeredAt,
  type QueueTray,
  reorderQueuedRows,
  upsertQueuedRow,
} from './queue-order';

const ids: Record<string, string> = {};
const NOW = Date.parse('2026-03-01T10:00:00.000Z');

function row(text: string, sort_key: number, more: object = {}) {
  ids[text] ??= `00000000-0000-4000-8000-${String(Object.keys(ids).length).padStart(12, '0')}`;
  return QueuedMessageInfoSchema.parse({ id: ids[text], text, sort_key, ...more });
}

const steered = (text: string, ms: number) => row(text, 0, { steered_at: new Date(NOW + ms).toISOString() });
const show = (tray: QueueTray) => tray.map(({ text }) => text).join(' ');
const drag = (tray: QueueTray, active: string, over: string) =>
  reorderQueuedRows(tray, ids[active] ?? '', ids[over] ?? '');

test('steered messages come first, in the order of the steering, whatever form their times have', () => {
  const later = row('d', 0, { steered_at: '2026-03-01T12:00:00+01:00' });
  expect(show(drainOrder([row('b', 2), later, row('a', 1), steered('c', 0)]))).toBe('c d a b');
});

test.each([
  { active: 'b', over: 'd', order: 's a c d b' },
  { active: 'd', over: 'a', order: 's d a b c' },
  { active: 'a', over: 'b', order: 's b a c d' },
  { active: 'a', over: 'a', order: null },
  { active: 's', over: 'b', order: null },
  { active: 'b', over: 's', order: null },
])('dragging $active onto $over gives $order', ({ active, over, order }) => {
  const tray = [steered('s', 0), row('a', 1), row('b', 2), row('c', 5), row('d', 9)];
  const reorder = drag(tray, active, over);
  const placed = reorder && applyTrayPatch(tray, reorder);
  expect(placed && show(placed)).toBe(order);
  expect(placed?.slice(1).map(({ sort_key }) => sort_key) ?? [1, 2, 5, 9]).toEqual([1, 2, 5, 9]);
});

test('a message that moves leaves those beyond its way as they are', () => {
  const tray = [row('a', 1), row('b', 2), row('c', 5)];
  const reorder = drag(tray, 'b', 'a');
  expect(reorder && applyTrayPatch(tray, reorder)[2]).toBe(tray[2]);
});

test('of two versions of a message the later one stays, and at the same time the one that comes last', () => {
  const at = (text: string, updated_at: string | null) => ({ ...row('a', 1), text, updated_at });
  const tray = [at('old', '2026-03-01T10:00:01.000Z')];
  expect(upsertQueuedRow(tray, at('older', '2026-03-01T10:00:00.000Z'))).toBe(tray);
  expect(upsertQueuedRow(tray, at('undated', null))).toBe(tray);
  expect(show(upsertQueuedRow(tray, at('new', '2026-03-01T10:00:01.000Z')))).toBe('new');
});

test('what is steered now comes after all that were steered before, also under a clock that is behind', () => {
  expect(optimisticSteeredAt([row('a', 1)], NOW)).toBe('2026-03-01T10:00:00.000Z');
  expect(optimisticSteeredAt([steered('a', -5), steered('b', 0)], NOW)).toBe('2026-03-01T10:00:00.001Z');
  expect(optimisticSteeredAt([steered('a', 5000)], NOW)).toBe('2026-03-01T10:00:05.001Z');
});

test('a new message goes to the end', () => {
  const add = (tray: QueueTray, text: string) =>
    applyTrayPatch(tray, { kind: 'insert', row: optimisticQueuedRow(tray, { id: text, text }, NOW) });
  const tray = add([row('a', 1), row('b', 7)], 'c');
  expect(show(add(tray, 'd'))).toBe('a b c d');
  expect(add([], 'a')).toMatchObject([{ sort_key: 1, state: 'queued', steered_at: null }]);
});

test('a change that finds nothing to change gives back the same tray', () => {
  const tray = [steered('s', 0), row('a', 1)];
  const [first, second] = tray.map(({ id }) => id) as [string, string];
  for (const patch of [
    { kind: 'insert', row: row('a', 4) },
    { kind: 'steer', id: first, steeredAt: new Date(NOW).toISOString() },
    { kind: 'edit', id: second, text: 'a' },
    { kind: 'remove', id: 'gone' },
    { kind: 'reorder', activeId: second, anchor: { after: 'gone' } },
  ] as const) {
    expect(applyTrayPatch(tray, patch)).toBe(tray);
  }
});
