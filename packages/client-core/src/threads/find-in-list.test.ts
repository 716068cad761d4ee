import type { VThread } from '@vorn/gateway-api/thread';
import { expect, test } from 'vitest';
import { findInList, withThread } from './find-in-list';
import { idOf, testThread } from './test-threads';

test('finds threads in every list, also in two that grew out of one', () => {
  const titles = (threads: readonly VThread[]) =>
    [1, 2, 3, 4].map((number) => findInList(threads, idOf(number))?.title);
  const thread = (number: number, title: string) => testThread(number, 1, { title });
  const one = withThread([], thread(1, 'a'));
  const two = withThread(one, thread(2, 'b'));
  const renamed = withThread(two, thread(1, 'c'));
  const three = withThread(renamed, thread(3, 'd'));
  const other = withThread(withThread(one, thread(4, 'e')), thread(2, 'f'));
  expect([one, two, renamed, three, other].map(titles)).toEqual([
    ['a', undefined, undefined, undefined],
    ['a', 'b', undefined, undefined],
    ['c', 'b', undefined, undefined],
    ['c', 'b', 'd', undefined],
    ['a', 'f', undefined, 'e'],
  ]);
  expect(other.map(({ title }) => title)).toEqual(['f', 'e', 'a']);
});
