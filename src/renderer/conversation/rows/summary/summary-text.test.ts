/*
 * Checks that `summaryFor` counts equal phrases across gaps and keeps running calls apart from
 * finished ones.
 */
import { expect, test } from 'vitest';
import { sampleCall } from '../../../tools/sample-tool-scope';
import { summaryFor } from './summary-text';

test('sums calls up in the order in which their kinds first appear', () => {
  const read = sampleCall('read_file', { path: 'a' });
  const running = { ...read, status: 'running', result: null, outcome: null } as const;
  const summaryOf = (calls: (typeof read)[]) => summaryFor({ ruleId: 'minor' }, calls, (slug) => slug, true);
  // The three finished reads merge at the place of the first, although other calls part them.
  expect(summaryOf([read, sampleCall('grep', {}), read, running, read])).toBe('Read file ×3, Searched, Reading file');
  expect(summaryOf([])).toBe('');
});
