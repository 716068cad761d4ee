/*
 * Lives through a short day with a fixed seed, and prints its story only on failure.
 */
import { expect, test } from 'vitest';
import { liveThrough } from './day';
import { tellFromNow } from './time';

test('a moment of a busy day loses and doubles nothing, and leaves nothing behind', async ({ onTestFailed }) => {
  const story: string[] = [];
  onTestFailed(() => console.log(story.join('\n'))); // also when the time is up
  const plan = { seed: 4, threads: 6, busyThreads: 3, workMs: 4000, crashes: 1, rounds: 1 };
  const tell = tellFromNow((line) => story.push(line));
  // Comparing with an empty list makes the failure show the problems themselves.
  expect(await liveThrough(plan, tell)).toEqual([]);
}, 600_000);
