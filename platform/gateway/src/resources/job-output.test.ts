/*
 * Tests how JobOutput streams, skips, stores and limits what a job writes, using a store in
 * memory. The tests pull frames by hand with next(), and so decide whether a write comes before or
 * after a follower starts to wait.
 */
import { expect, test } from 'vitest';
import { openStore } from '../server/store';
import { JobOutput } from './job-output';

test('whoever follows a job hears all that it writes until it ends', async () => {
  const output = new JobOutput(openStore('memory'));
  let isOver = false;
  const follow = (signal: AbortSignal) => output.follow('job', 0, () => isOver, signal);
  output.write('job', 'zwölf ');
  const frames = follow(new AbortController().signal);
  expect((await frames.next()).value).toEqual({ offset: 0, text: 'zwölf ' });
  const coming = frames.next();
  output.write('job', 'more');
  // Offsets count bytes of UTF-8, not characters: "zwölf " has 6 characters but 7 bytes.
  expect((await coming).value).toEqual({ offset: 7, text: 'more' });

  output.write('job', ' and the last');
  isOver = true;
  output.end('job');
  // Output from just before the end still arrives, at 7 + 4 = 11, and only then is the stream
  // done.
  expect((await frames.next()).value).toEqual({ offset: 11, text: ' and the last' });
  expect(await frames.next()).toEqual({ done: true, value: undefined });
});

test('what a live stream skips is there once the job has ended', async () => {
  const output = new JobOutput(openStore('memory'));
  let isOver = false;
  const follow = () => output.follow('job', 0, () => isOver, new AbortController().signal);
  output.write('job', 'one ');
  const frames = follow();
  await frames.next();
  output.skip(6);
  output.write('job', 'two three');
  // The text starts at 4, and skipping 6 bytes drops "two th", which leaves "ree" at 10.
  expect((await frames.next()).value).toEqual({ offset: 10, text: 'ree' });

  isOver = true;
  let whole = '';
  // A new follower starts at 0 and gets the stored text, including what the live one skipped.
  for await (const { text } of follow()) whole += text;
  expect(whole).toBe('one two three');
});

test('whoever leaves a job is no longer waited for', async () => {
  const leaving = new AbortController();
  const frames = new JobOutput(openStore('memory')).follow('job', 0, () => false, leaving.signal);
  const coming = frames.next();
  leaving.abort();
  await expect(coming).rejects.toThrow('aborted');
});

test('of a job that prints for ever, the start is kept', () => {
  const output = new JobOutput(openStore('memory'));
  const megabyte = 'x'.repeat(1024 * 1024);
  for (let count = 0; count < 20; count++) output.write('job', megabyte);
  expect(output.isCapped('job')).toBe(true);
  // Of the 20 megabytes written, fewer than 17 may be kept.
  expect(output.size('job')).toBeLessThan(17 * megabyte.length);
});
