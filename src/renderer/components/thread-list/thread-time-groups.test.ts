import type { VThread } from '@vorn/gateway-api/thread';
import { expect, test } from 'vitest';
import { groupThreadsByTime } from './thread-time-groups';

const now = new Date(2026, 2, 31, 0, 5);
const ago = (days: number) => new Date(2026, 2, 31 - days, 0, 5).toISOString();

test('threads stand under the age of their last use, newest first', () => {
  const ages = [20, 0, 1, 13, 2, 6, 7, 14, 21, -1];
  const threads = [...ages.map((age) => ago(age)), 'never'].map(
    (lastInteractionAt) => ({ lastInteractionAt }) as VThread,
  );
  const groups = groupThreadsByTime(threads, now);
  expect(groups.map(({ label, threads: members }) => `${label}: ${members.length}`)).toEqual([
    'Today: 2',
    'Yesterday: 1',
    '2 days ago: 1',
    '6 days ago: 1',
    'Last week: 2',
    '2 weeks ago: 2',
    '3 weeks ago: 1',
  ]);
});
