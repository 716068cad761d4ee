/*
 * Checks the order in which found pages are shown and the wording of the search line.
 */
import { expect, test } from 'vitest';
import { bestFirst, searchLabel } from './web-summaries';

test.each([
  [[], ''],
  [['a1 a2', 'b1 b2 b3'], 'b1 a1 b2 a2 b3'],
  [['a1', '', 'c1 c2'], 'c1 a1 c2'],
])('the sources %j are shown as "%s"', (searches, shown) => {
  // Splitting an empty string gives one empty entry, so the filter is what makes it a search
  // without results.
  expect(bestFirst(searches.map((results) => results.split(' ').filter(Boolean))).join(' ')).toBe(shown);
});

// The first case shows that failure outranks loading.
test.each([
  [true, true, 2, 0, 'Web search failed'],
  [false, true, 1, 0, 'Searching the web'],
  [false, true, 3, 4, 'Searching the web (3 queries)'],
  [false, false, 1, 1, 'Searched 1 result'],
  [false, false, 2, 5, 'Searched 5 results in 2 searches'],
])('failed %s, loading %s, %i searches, %i results: "%s"', (isError, isLoading, searches, count, label) => {
  expect(searchLabel(isError, isLoading, searches, count)).toBe(label);
});
