/*
 * Checks how a session follows a log of notifications when requests fail, go unanswered or meet a
 * changed log. Each test gets a fake gateway, a driven clock and a memory storage from setUp, then
 * compares what was applied with the cursor that was saved. Time moves when a test advances the
 * clock, so a retry waits for that.
 */
import { createDrivenClock } from '@vorn/gateway-api/driven-clock';
import { beforeEach, expect, test, vi } from 'vitest';
import { idOf } from '../threads/test-threads';
import { NotificationListResponseSchema } from './notification-frames';
import { NotificationSession } from './notification-session';
import { PersistedSeqCursor } from './persisted-seq-cursor';
import { createMemoryStorage, notificationOf, transitionRow } from './test-notifications';

beforeEach(() => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  vi.spyOn(console, 'error').mockImplementation(() => {});
});

/**
 * A row's index is its seq, which fetchPage relies on when it slices after a cursor.
 */
const logOf = (length: number) => Array.from({ length }, (_, seq) => transitionRow(seq, seq));

/** A session that reads the log in pages of two rows. `saved` is the cursor of an earlier session. */
function setUp({ log = logOf(10), saved = '' } = {}) {
  const clock = createDrivenClock();
  const key = 'vorn.lastNotificationSeq.local.grace';
  const { entries, ...storage } = createMemoryStorage([
    [key, saved],
    [`${key}.unread`, saved],
  ]);
  const applied: number[] = [];
  const fetched: number[] = [];
  // A cursor in either set spoils one request: delete returns true just the first time, so a
  // repeat is answered.
  const answers = { refused: new Set<number>(), lost: new Set<number>() };
  const session = new NotificationSession({
    environment: 'local',
    userId: 'grace',
    cursors: new PersistedSeqCursor(storage),
    clock,
    async fetchPage(cursor) {
      fetched.push(cursor);
      if (answers.refused.delete(cursor)) throw new Error('refused');
      if (answers.lost.delete(cursor)) await new Promise(() => {});
      const notifications = log.slice(cursor + 1, cursor + 3);
      const has_more = cursor + 3 < log.length;
      return NotificationListResponseSchema.parse({ notifications, head_seq: log.length - 1, has_more });
    },
    applyMissed: (notifications) => applied.push(...notifications.map(({ seq }) => seq)),
    oldestUnread: () => null,
    onCaughtUp() {},
  });
  const connect = async () => {
    // Not awaited, since catchUp stays pending while a request is lost or a retry waits for the
    // clock.
    void session.catchUp(log.length - 1);
    await clock.advanceAsync(0);
  };
  const receive = (seq: number) => session.claim(notificationOf(transitionRow(seq, seq)));
  return { session, clock, log, applied, fetched, answers, connect, receive, savedCursor: () => entries.get(key) };
}

test('claims each notification once, for as long as it can remember', () => {
  const { receive } = setUp();
  expect([receive(1), receive(1), receive(0)]).toEqual([true, false, true]);
  // The ids were added in the order 1, 0, 2 and so on; adding 2000 goes over the cap and pushes
  // out 1, not 0.
  for (let seq = 2; seq <= 2000; seq++) receive(seq);
  expect([receive(0), receive(1)]).toEqual([false, true]);
});

test('live notifications do not carry the cursor over a hole that the history has yet to fill', async () => {
  const { clock, log, applied, answers, connect, receive, savedCursor } = setUp({ log: logOf(4) });
  await connect();
  log.push(...logOf(10).slice(4));
  answers.refused.add(5);
  await connect();
  // These raise the known end to 11, but the cursor stays at 5 as long as rows 6 to 9 are missing.
  expect([receive(10), receive(11)]).toEqual([true, true]);
  await clock.advanceAsync(1000);
  expect([savedCursor(), applied]).toEqual(['5', [0, 1, 2, 3, 4, 5]]);

  // The retry after 2000 ms reads rows 6 to 9. The last page then takes the cursor to 11, past the
  // two that were claimed live and are not applied again.
  await clock.advanceAsync(30_000);
  expect([savedCursor(), applied]).toEqual(['11', [0, 1, 2, 3, 4, 5, 6, 7, 8, 9]]);
  receive(12);
  await clock.advanceAsync(0);
  expect(savedCursor()).toBe('12');
});

test('a connection reads what was missed, though a request from before it is never answered', async () => {
  const { log, applied, answers, connect } = setUp({ log: logOf(2) });
  answers.lost.add(-1);
  await connect();
  log.push(transitionRow(2, 2));
  await connect();
  expect(applied).toEqual([0, 1, 2]);
});

test('reads on over rows that it cannot read', async () => {
  const { log, applied, connect, savedCursor } = setUp();
  // Rows 2 and 3 fill a whole page, so the cursor must pass a page that yields nothing to apply.
  for (const seq of [2, 3, 8, 9]) log[seq] = { ...transitionRow(seq, seq), type: 'notification.sung' };
  await connect();
  expect([savedCursor(), applied]).toEqual(['9', [0, 1, 4, 5, 6, 7]]);
});

test('reads the end of what is known once more, and keeps its place meanwhile', async () => {
  // Reading starts at 3000 - 1000 = 2000. The place reached, 2002, is below 3000 and so isn't
  // saved.
  const { fetched, answers, connect, receive, savedCursor } = setUp({ log: logOf(3003), saved: '3000' });
  answers.refused.add(2002);
  await connect();
  receive(3003);
  expect([fetched, savedCursor()]).toEqual([[2000, 2002], '3000']);
});

test('starts over with a log that is not the one it knew', async () => {
  const { log, applied, connect } = setUp({ log: logOf(3), saved: '9' });
  await connect();
  expect(applied).toEqual([0, 1, 2]);
  // Head 0 is below the 2 already applied, so reading starts over. The new event_id matters: a
  // remembered one would be dropped as seen.
  log.splice(0, 3, { ...transitionRow(0, 1), event_id: idOf(1) });
  await connect();
  expect(applied).toEqual([0, 1, 2, 0]);
});
