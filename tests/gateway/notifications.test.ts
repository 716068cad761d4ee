/*
 * Reads the history of notifications page by page, then acknowledges one thread and looks for the
 * effect on a second sign-in and in the history itself.
 */
import { openGateway } from '@vorn/gateway/test-client';
import { notifications } from '@vorn/gateway-api/notifications';
import { expect, test } from 'vitest';
import { signIn } from './sign-in';

test('what happened meanwhile is read in pages, and once it is read, on every device', async () => {
  const url = await openGateway();
  const { http, client } = await signIn(url);
  const one = await client.startThread('One');
  const two = await client.startThread('Two');
  const page = (query: Parameters<typeof notifications.list>[1]) => notifications.list(http, query);
  const first = { seq: 0, payload: { task_id: one, to_status: 'completed' } };
  const second = { seq: 1, payload: { task_id: two } };
  // `afterSeq` is exclusive and numbering starts at 0, so -1 means everything. Without `order` the
  // newest comes first, which is why a page of one holds number 1.
  expect(await page({ afterSeq: -1, limit: 1 })).toMatchObject({
    notifications: [second],
    has_more: true,
    head_seq: 1,
  });
  expect(await page({ afterSeq: -1, limit: 200, order: 'asc' })).toMatchObject({
    notifications: [first, second],
    has_more: false,
  });
  expect(await page({ afterSeq: 0, limit: 200, order: 'asc' })).toMatchObject({ notifications: [second] });

  const elsewhere = (await signIn(url)).client.connect('/ws/notifications');
  await elsewhere.until(({ type }) => type === 'connected');
  // The bound of 1 covers both notifications, but only the one of thread `one` counts.
  const { count, acknowledgedAt } = await notifications.batchAcknowledge(http, 1, one);
  expect(count).toBe(1);
  await elsewhere.until(({ type }) => type === 'notification.acknowledged');
  expect(await page({ afterSeq: -1, limit: 200, order: 'asc' })).toMatchObject({
    notifications: [{ ...first, acknowledged_at: acknowledgedAt }, second],
  });
  // Nothing is left to acknowledge, so there is no time either.
  expect(await notifications.batchAcknowledge(http, 1, one)).toEqual({ count: 0, acknowledgedAt: null });
});
