import { expect, test } from 'vitest';
import { cpuTime } from '../../../../tests/cpu-time';
import { escapePattern } from './escape-pattern';

test('a long query that nearly matches takes no time', () => {
  const ships = '船'.repeat(28);
  const pattern = new RegExp(escapePattern(`${ships}A`), 'i');
  expect(cpuTime(() => pattern.test(`${ships}B`))).toBeLessThan(500); // seconds if each letter were tried twice
});
