import { expect, test } from 'vitest';
import { clearUnackedSeq, recordUnackedSeq, transitionAckDecision } from './unread-threads';

const threads = new Map([
  ['a', 5],
  ['b', 6],
]);

test('keeps the newest notification of each thread, the latest recorded last, up to a number of threads', () => {
  expect(recordUnackedSeq(threads, 'a', 5)).toBe(threads);
  expect([...recordUnackedSeq(threads, 'a', 7)]).toEqual([
    ['b', 6],
    ['a', 7],
  ]);
  expect([...recordUnackedSeq(threads, 'c', 8, 2).keys()]).toEqual(['b', 'c']);
  expect([...recordUnackedSeq(threads, 'b', 8, 2).keys()]).toEqual(['a', 'b']);
  expect(clearUnackedSeq(threads, 'c')).toBe(threads);
  expect([...clearUnackedSeq(threads, 'a').keys()]).toEqual(['b']);
  expect(threads.size).toBe(2);
});

test.each([
  ['live', null, true, 'ack'],
  ['live', null, false, 'record'],
  ['backfill', null, true, 'record'],
  ['backfill', '2026-06-01', true, 'ignore'],
] as const)(
  'a %s notification, read %s, of the thread on screen %s: %s',
  (source, acknowledgedAt, isCurrentThread, decision) => {
    expect(transitionAckDecision({ source, acknowledgedAt, isCurrentThread })).toBe(decision);
  },
);
