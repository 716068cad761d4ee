/*
 * Seeds a tracker with a baseline and checks its verdict on each frame that follows.
 */
import { expect, test } from 'vitest';
import { ChannelSeqTracker } from './channel-seq-tracker';

// A second 11 is a reset because 12 was due. A baseline of -1 is never replaced by a frame's
// number, so nothing is compared.
test.each([
  { baseline: 10, frames: [11, undefined, 12, 14, 15], told: [null, null, null, 'gap', null] },
  { baseline: 10, frames: [11, 11, 12, 3, 4], told: [null, 'reset', null, 'reset', null] },
  { baseline: 0, frames: [1, 3], told: [null, 'gap'] },
  { baseline: -1, frames: [5, 9], told: [null, null] },
])('after $baseline, $frames tells $told', ({ baseline, frames, told }) => {
  const tracker = new ChannelSeqTracker();
  tracker.seed(baseline);
  expect(frames.map((seq) => tracker.observe(seq))).toEqual(told);
});
