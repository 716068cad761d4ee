import { expect, test, vi } from 'vitest';
import { NotificationListResponseSchema } from './notification-frames';
import { type NotificationBackfillPorts, NotificationSession } from './notification-session';
import { notificationOf, transitionRow } from './test-notifications';

/** A session that pages, two rows at a time, through a log of ten notifications. */
function setUp() {
  const saved: number[] = [];
  const applied: number[] = [];
  const refusedOnce = new Set<number>();
  const session = new NotificationSession((cursor) => saved.push(cursor));
  const log = Array.from({ length: 10 }, (_, seq) => transitionRow(seq, seq));
  const ports: NotificationBackfillPorts = {
    async fetchPage(cursor) {
      if (refusedOnce.delete(cursor)) throw new Error('refused');
      const notifications = log.slice(cursor + 1, cursor + 3);
      return NotificationListResponseSchema.parse({ notifications, head_seq: 9, has_more: cursor + 3 < log.length });
    },
    applyItems: (notifications) => applied.push(...notifications.map(({ seq }) => seq)),
  };
  const receive = (seq: number) => session.claim(notificationOf(transitionRow(seq, seq)));
  return { session, saved, applied, refusedOnce, log, ports, receive };
}

test('claims each notification once, for as long as it can remember', () => {
  const { receive } = setUp();
  expect([receive(1), receive(1), receive(0)]).toEqual([true, false, true]);
  for (let seq = 2; seq <= 2000; seq++) receive(seq);
  expect([receive(0), receive(1)]).toEqual([false, true]);
});

test('live notifications do not carry the cursor over a hole that the history has yet to fill', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const { session, saved, applied, refusedOnce, ports, receive } = setUp();
  session.seedCursor(3);
  refusedOnce.add(5);
  const failing = session.backfill(9, ports);
  expect(receive(10)).toBe(true);
  expect(await failing).toBe(false);
  expect(receive(11)).toBe(true);
  expect([session.cursor, saved, applied]).toEqual([5, [5], [4, 5]]);

  expect(await session.backfill(9, ports)).toBe(true);
  expect(applied).toEqual([4, 5, 6, 7, 8, 9]);
  expect(session.cursor).toBe(11);
  receive(12);
  expect(saved).toEqual([5, 7, 11, 12]);
});

test('reads on over rows that it cannot read', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const { session, applied, log, ports } = setUp();
  for (const seq of [2, 3, 8, 9]) log[seq] = { ...transitionRow(seq, seq), type: 'notification.sung' };
  expect(await session.backfill(9, ports)).toBe(true);
  expect(applied).toEqual([0, 1, 4, 5, 6, 7]);
  expect(session.cursor).toBe(9);
});
