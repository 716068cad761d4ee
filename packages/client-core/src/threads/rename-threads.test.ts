/*
 * Checks how renames of a thread are queued, shown and settled, using a store whose requests stay
 * open until the test answers them. The newest title shows at once, while its request waits behind
 * the thread's earlier one. Requests of all threads share one numbering in answers.
 */
import { expect, test } from 'vitest';
import { idOf, openThreads, testThread, wireThread } from './test-threads';

test('of several names given in a row, only those are sent that are still wanted', async () => {
  const { renameThread, upsertThread, answers, thread, sent } = openThreads();
  upsertThread(testThread(1, 10, { title: 'old' }));
  const renames = ['a', 'b', 'c', 'd'].map((title) => renameThread(idOf(1), title));
  void renameThread(idOf(2), 'another');
  expect(thread(1)?.title).toBe('d');
  expect(sent()).toEqual(['a', 'another']);
  // Old news, and news of a name that has not been asked for yet.
  upsertThread(testThread(1, 11, { title: 'old' }));
  // The wanted title arrives while its request is still queued. If this settled the rename, the
  // next record would make the thread show a.
  upsertThread(testThread(1, 12, { title: 'd' }));
  upsertThread(testThread(1, 13, { title: 'a' }));
  expect(thread(1)?.title).toBe('d');
  await answers[0]?.({ task: wireThread(1, 13, { title: 'a' }) });
  // b and c find their pending entries replaced and finish without a request.
  expect(sent()).toEqual(['a', 'another', 'd']);
  upsertThread(testThread(1, 14, { title: 'd' }));
  expect(thread(1)?.title).toBe('d');
  // Another client has renamed it since, which shows although the answer is still on its way.
  upsertThread(testThread(1, 15, { title: 'e' }));
  expect(thread(1)?.title).toBe('e');
  // Index 1 belongs to the other thread. This record is older than the one titled e (14 against
  // 15), so it must not win.
  await answers[2]?.({ task: wireThread(1, 14, { title: 'd' }) });
  await Promise.all(renames);
  expect(thread(1)?.title).toBe('e');
});

test("a refused name gives way to the service's, which may be an earlier one of this window", async () => {
  const { renameThread, upsertThread, answers, thread, events } = openThreads();
  upsertThread(testThread(1, 10, { title: 'old' }));
  void renameThread(idOf(1), 'accepted');
  const refused = renameThread(idOf(1), 'refused');
  await answers[0]?.({ task: wireThread(1, 11, { title: 'accepted' }) });
  expect(thread(1)?.title).toBe('refused');
  const error = new Error('refused');
  await answers[1]?.(error);
  await refused;
  // Had the first answer not been stored while the second title showed, the thread would fall back
  // to old.
  expect(thread(1)?.title).toBe('accepted');
  expect(events).toEqual([{ name: 'opFailed', op: 'renameThread', message: 'Failed to rename thread', error }]);
});

test('a new name waits for an answer to the one before, but not for ever', async () => {
  const { renameThread, clock, sent } = openThreads();
  void renameThread(idOf(1), 'never answered');
  void renameThread(idOf(1), 'newest');
  await clock.advanceAsync(9000);
  expect(sent()).toEqual(['never answered']);
  await clock.advanceAsync(1000);
  expect(sent()).toEqual(['never answered', 'newest']);
});
