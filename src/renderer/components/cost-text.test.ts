import { testCost } from '@vorn/client-core/account/test-costs';
import { expect, test } from 'vitest';
import { costBreakdown, formatCost, formatTokens } from './cost-text';

test.each([
  [0, '$0'],
  [1.234, '$1.23'],
  [0.01234, '$0.0123'],
  [0.00001234, '$0.000012'],
  [0.000000123, '$1.2e-7'],
])('%d dollars read %s', (dollars, text) => expect(formatCost(dollars)).toBe(text));

test.each([
  [999, '999'],
  [1000, '1.0k'],
  [1_500_000, '1.5M'],
])('%i tokens read %s', (count, text) => expect(formatTokens(count)).toBe(text));

test('the breakdown names each model once', () => {
  expect(costBreakdown([])).toBe('');
  expect(costBreakdown([testCost()])).toBe('small · step · in 10 · out 5 · cache r 2 / w 1');
  expect(costBreakdown([testCost(), testCost({ modelId: 'large' }), testCost()])).toBe(
    '3 calls · small / large · step · in 30 · out 15 · cache r 6 / w 3',
  );
});
