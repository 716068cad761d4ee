/*
 * Checks how replies are read row by row and how pages are joined into one collection. The row
 * schema turns `{ id }` into its bare number, so expected items are plain numbers and `String` can
 * serve as their id. The paging tests run against an array that is sliced by offset and limit and
 * read by the real `parsePage`; the offsets it records show when fetching stopped.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { fetchAllPages, parsePage } from './read-lists';
import { z } from './z';

const row = z.object({ id: z.number() }).transform(({ id }) => id);
const rows = (count: number, from = 0) => Array.from({ length: count }, (_, i) => ({ id: from + i }));

beforeEach(() => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
});
afterEach(() => {
  vi.restoreAllMocks();
});

test('bad rows are dropped, counted and warned of, one by one', () => {
  const json = { items: [{ id: 1 }, null, 7, { id: 'x' }, { id: 2 }], next: null };
  expect(parsePage(json, 'items', row, 'things')).toEqual({ items: [1, 2], dropped: 3 });
  expect(console.warn).toHaveBeenCalledTimes(3);
  expect(console.warn).toHaveBeenLastCalledWith('[things] malformed item, skipping', [expect.anything()], { id: 'x' });
});

test.each([
  { key: null, json: { items: [] } },
  { key: 'items', json: [] },
  { key: 'items', json: { items: null } },
  { key: 'items', json: null },
])('the reply $json is no list under $key', ({ key, json }) => {
  // The dot at the end requires that some reason follows the colon.
  expect(() => parsePage(json, key, row, 'things')).toThrow(/^malformed things list envelope: ./);
});

/** A gateway that holds these rows, and the offsets it was asked for. */
function pagesOf(all: unknown[]) {
  const offsets: number[] = [];
  const fetchPage = async (offset: number, limit: number) => {
    offsets.push(offset);
    return parsePage(all.slice(offset, offset + limit), null, row, 'things');
  };
  return { offsets, fetchPage };
}

// A full page leads to one more request: 400 rows fill two pages, and the empty one at offset 400
// ends the loop. In the last case the first page has 197 good and 3 bad rows, which still makes
// 200, so offset 200 is asked for too.
test.each([
  { name: 'empty', all: [], offsets: [0], dropped: 0 },
  { name: 'of exactly two pages', all: rows(400), offsets: [0, 200, 400], dropped: 0 },
  { name: 'with bad rows on a full page', all: [{}, {}, {}, ...rows(200)], offsets: [0, 200], dropped: 3 },
])('a collection $name is fetched whole', async ({ all, offsets, dropped }) => {
  const gateway = pagesOf(all);
  const list = await fetchAllPages(gateway.fetchPage, String);
  expect(gateway.offsets).toEqual(offsets);
  expect(list).toEqual({ items: rows(all.length - dropped).map(({ id }) => id), dropped });
});

test('a failing page fails the whole collection', async () => {
  const { fetchPage } = pagesOf(rows(300));
  const failing = fetchAllPages(async (offset, limit) => {
    if (offset > 0) throw new Error('offline');
    return fetchPage(offset, limit);
  }, String);
  await expect(failing).rejects.toThrow('offline');
});

test('a gateway that gives the same page for every offset is not asked for ever', async () => {
  const { fetchPage, offsets } = pagesOf(rows(300));
  const list = await fetchAllPages(async (offset, limit) => {
    await fetchPage(offset, limit);
    return fetchPage(0, limit);
  }, String);
  expect(new Set(list.items).size).toBe(200);
  // Each request records two offsets, the one asked for and 0. The second page is full but brings
  // no new id, so fetching ends after two requests.
  expect(offsets).toHaveLength(4);
});

test('a list of which no row can be read is not an empty one', async () => {
  const { fetchPage } = pagesOf([{}, {}]);
  await expect(fetchAllPages(fetchPage, String)).rejects.toThrow('none of 2 rows can be read');
});
