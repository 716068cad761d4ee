import { expect, test } from 'vitest';
import type { ResourceDoc } from '../store/files/resource-doc';
import { obstacleOf } from './edit-state';

test.each([
  ['a few accents too many', 30, null],
  ['so many that a text area would end the window', 99_999, 'too-long'],
])('a file whose letter has %s', (_, accents, obstacle) => {
  const content = `a${'\u0301'.repeat(accents)}`;
  const doc = { kind: 'text', content, lines: 1, nextByteOffset: null, byteCappedAt: null, lineTruncated: false };
  expect(obstacleOf(doc as ResourceDoc)).toBe(obstacle);
});
