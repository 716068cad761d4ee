/*
 * Runs the simulation as tests: seeds 1 to 200 must end without problems, and a repeated seed must
 * give an identical journal.
 */
import { expect, test } from 'vitest';
import { playSeeds } from './play-seeds';

test('who was there all along sees what a newcomer sees, and no message is lost', async () => {
  const seeds = Array.from({ length: 200 }, (_, index) => index + 1);
  const reports: string[] = [];
  await playSeeds(seeds, ({ seed, problems }) => {
    if (problems.length > 0) reports.push([`npm run simulation -- --seed ${seed}`, ...problems].join('\n  '));
  });
  expect(reports.join('\n')).toBe('');
}, 600_000);

test('the same seed tells the same story', async () => {
  const journals: string[] = [];
  // With two or more processors, each 7 gets its own worker; otherwise one worker plays both in
  // turn.
  await playSeeds([7, 7], ({ journal }) => journals.push(journal));
  expect(journals[0]).not.toBe('');
  expect(journals[0]).toBe(journals[1]);
});
