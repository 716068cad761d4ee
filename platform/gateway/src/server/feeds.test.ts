/*
 * Checks which of four events a page holds, and whether it reports more, for eight combinations of
 * bounds, order and limit.
 */
import { expect, test } from 'vitest';
import { Clock } from './clock';
import { Feeds } from './feeds';
import { createIds } from './ids';
import { openStore } from './store';

// Both bounds are exclusive, and `has_more` concerns only the range between them: after 0 and
// before 3 leaves 1 and 2, so it is false although event 3 exists.
test.each([
  ['', [0, 1, 2, 3], false],
  ['limit=2', [0, 1], true],
  ['after_seq=1&limit=2', [2, 3], false],
  ['after_seq=3&limit=2', [], false],
  ['after_seq=-5&limit=2', [0, 1], true],
  ['after_seq=0&before_seq=3', [1, 2], false],
  ['order=desc&limit=3', [3, 2, 1], true],
  ['before_seq=2&order=desc&limit=2', [1, 0], false],
])('of four events, "%s" reads %j', (query, seqs, has_more) => {
  // Each row gets a new store in memory, so its numbers start at 0 again.
  const feeds = new Feeds({ store: openStore('memory'), clock: new Clock(), newId: createIds() }, 'events');
  for (const type of ['a', 'b', 'c', 'd']) feeds.append('me', { type, payload: {}, provenance: { actor: 'system' } });
  const page = feeds.page('me', new URLSearchParams(query));
  expect({ seqs: page.events.map((event) => event?.seq), has_more: page.has_more }).toEqual({ seqs, has_more });
});
