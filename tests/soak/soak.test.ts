import { expect, test } from 'vitest';
import { liveThrough } from './day';

test('a moment of a busy day loses and doubles nothing, and leaves nothing behind', async () => {
  const story: string[] = [];
  const plan = { seed: 4, threads: 6, busyThreads: 3, workMs: 4000, crashes: 1, rounds: 1 };
  const problems = await liveThrough(plan, (text) => story.push(text)).catch((error) => [error]);
  expect(problems, story.join('\n')).toEqual([]);
}, 600_000);
