/*
 * Checks which pages and settings a query finds on Linux, for ordinary users and for internal
 * ones.
 */
import { expect, test } from 'vitest';
import { searchSettings } from './settings-search';

/**
 * For a blank query the search returns null, which `?.` turns into undefined.
 */
const found = (query: string, isInternal = false) =>
  searchSettings(query, isInternal, 'linux')?.map(({ page, items }) => [page.label, ...items]);

// `startup` finds nothing because its one setting, Launch at login, is left out on Linux.
test.each([
  ['dark   THEME', [['Preferences', 'Theme']]],
  ['notifications background', [['Preferences', 'Chat notifications', 'System notifications']]],
  [
    'usage',
    [
      ['Preferences', 'Share usage data'],
      ['Plan & Usage', 'Current plan', 'Standard usage', 'Premium usage', 'Resets', 'Usage history'],
    ],
  ],
  ['close window', [['Preferences', 'Keep running in background']]],
  ['startup', []],
  ['zzz', []],
  ['experiments', []],
  ['  ', undefined],
])('"%s" finds %j', (query, pages) => {
  expect(found(query)).toEqual(pages);
});

test('those who make the service also find its experiments', () => {
  expect(found('experiments', true)).toEqual([['Feature Flags', 'Feature flags']]);
});
