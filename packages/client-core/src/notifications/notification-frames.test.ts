/*
 * Checks how frames, the connected greeting and pages of the log are read when the gateway sends
 * something newer, incomplete or malformed. Whatever cannot be read has to come back as null or be
 * left out with a warning, without an exception. The console spy is shared, so it is reset before
 * each test.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { idOf } from '../threads/test-threads';
import {
  NotificationListResponseSchema,
  parseNotificationConnected,
  parseNotificationFrame,
} from './notification-frames';
import { row, transitionRow } from './test-notifications';

const warn = vi.spyOn(console, 'warn');
// `void` keeps the hook from returning the mock: Vitest would take a returned function for a
// cleanup and call it.
beforeEach(() => void warn.mockReset().mockImplementation(() => {}));

/**
 * In wire form, with `updated_at`; a parsed record has `updatedAt` instead.
 */
const project = { id: idOf(1), name: 'Loom', updated_at: '2026-06-01T00:00:00.000Z', devices: [] };

test.each([
  ['a status of a newer gateway', transitionRow(3, 1, { to_status: 'resting' }), { payload: { to_status: 'unknown' } }],
  ['a notification without read state', transitionRow(3, 1), { acknowledged_at: null, resolved_at: null }],
  [
    'a signal with members of a newer gateway',
    { type: 'session.revoked', durable: false, by: 'x' },
    { durable: false },
  ],
  [
    'a record, in its in-memory form',
    { type: 'project.updated', durable: false, project },
    { project: { name: 'Loom', updatedAt: project.updated_at } },
  ],
])('reads %s', (_, frame, expected) => {
  // `toMatchObject` ignores further members, so each row names only what matters to its case.
  expect(parseNotificationFrame(frame)).toMatchObject(expected);
});

test('leaves out what it cannot read, and says so', () => {
  const unknown = { ...transitionRow(0, 1), type: 'notification.sung' };
  // The type is known here, but a number is no valid id, so the whole frame is dropped.
  const broken = { type: 'project.updated', durable: false, project: { ...project, id: 7 } };
  for (const frame of [unknown, broken]) {
    expect(parseNotificationFrame(frame)).toBeNull();
    expect(warn).toHaveBeenLastCalledWith('[notifications] failed to parse', frame.type, expect.anything());
  }
  // Without `user_id` the greeting is refused, whereas a malformed `device_id` below merely
  // becomes null.
  expect(parseNotificationConnected({ type: 'connected', head_seq: 3 })).toBeNull();
  const connected = { type: 'connected', user_id: 'grace', head_seq: 3, device_id: 'no uuid' };
  expect(parseNotificationConnected(connected)).toMatchObject({ head_seq: 3, device_id: null });
});

test('reads a page of the log row by row, and knows where it ends even if the last row cannot be read', () => {
  const page = {
    notifications: [
      transitionRow(5, 1),
      { type: 'project.updated', durable: false, project },
      row(6, 'account.quota_warning', { tier: 'premium' }),
      row(7, 'account.knighted', {}),
    ],
    head_seq: 20,
    has_more: true,
  };
  const { notifications, ...rest } = NotificationListResponseSchema.parse(page);
  // The signal is readable but not durable, and row 7 has an unknown type, so both are missing
  // here.
  expect(notifications.map(({ seq }) => seq)).toEqual([5, 6]);
  // The highest `seq` is taken from the raw rows: 5, none, 6 and 7 give 7.
  expect(rest).toEqual({ lastSeq: 7, hasMore: true });
  // This warning is the last because it follows the parsing of all rows, including the failure of
  // row 7.
  expect(warn).toHaveBeenLastCalledWith(expect.stringContaining('transport signals'), ['project.updated']);
  // `head_seq` is required even though the result does not contain it.
  expect(NotificationListResponseSchema.safeParse({ notifications: [], has_more: false }).success).toBe(false);
});
