/*
 * Checks that stored text which is no number of at least -1 loads as -1, and that saves, clears
 * and loads on one cursor take effect in call order, even past a failed write.
 */
import { expect, test } from 'vitest';
import { PersistedSeqCursor } from './persisted-seq-cursor';
import { createMemoryStorage } from './test-notifications';

test.each([
  ['42', 42],
  ['-1', -1],
  ['-7', -1],
  ['abc', -1],
  ['', -1],
])('reads "%s" as %d', async (text, seq) => {
  const storage = createMemoryStorage();
  storage.entries.set('vorn.lastNotificationSeq.dev.grace', text);
  expect(await new PersistedSeqCursor(storage).load('dev', 'grace')).toBe(seq);
});

test('changes take effect in their order, whatever becomes of one of them', async () => {
  const storage = createMemoryStorage();
  const cursor = new PersistedSeqCursor({
    ...storage,
    async set(key, value) {
      await new Promise((resolve) => setTimeout(resolve)); // slower than the next call
      if (value === '2') throw new Error('full');
      await storage.set(key, value);
    },
  });
  // Nothing awaits these saves: the write of 2 rejects, the cursor swallows that, and 3 is still
  // stored before the load reads.
  for (const seq of [1, 2, 3]) cursor.save('dev', 'grace', seq);
  expect(await cursor.load('dev', 'grace')).toBe(3);
  cursor.save('production', 'ada', 9);
  cursor.clearAll();
  expect(await cursor.load('production', 'ada')).toBe(-1);
  expect(storage.entries.size).toBe(0);
});
