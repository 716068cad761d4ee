import { expect, test } from 'vitest';
import { createTokenSmoother } from './use-smoothed-tokens';

test('the count climbs between two reports as fast as tokens come, and not far beyond the last one', () => {
  const tokens = createTokenSmoother(100, 0);
  expect(tokens.countAt(500)).toBe(120);
  tokens.report(200, 1000);
  expect(tokens.rate()).toBeCloseTo(58);
  expect(tokens.countAt(1000)).toBe(200);
  expect(tokens.countAt(2000)).toBe(258);
  expect(tokens.countAt(60_000)).toBe(320);
});

test('a report of fewer tokens takes none away, and one right after another says nothing of the rate', () => {
  const tokens = createTokenSmoother(100, 0);
  tokens.report(150, 20);
  expect(tokens.rate()).toBe(40);
  tokens.report(90, 1000);
  expect(tokens.countAt(1000)).toBe(100);
  expect(tokens.rate()).toBe(40);
});
