/*
 * Checks that sizes beyond the limit shrink in proportion and others stay.
 */
import { expect, test } from 'vitest';
import { fitImageDimensions } from './image-limits';

// 3000 × 2048 / 3001 is 2047.3, hence 2047; 1 × 2048 / 10000 is 0.2, raised to 1.
test.each([
  { size: [2048, 2048], fitted: [2048, 2048] },
  { size: [4096, 1024], fitted: [2048, 512] },
  { size: [3000, 3001], fitted: [2047, 2048] },
  { size: [1, 10_000], fitted: [1, 2048] },
])('a picture of $size fits as $fitted', ({ size: [width = 0, height = 0], fitted }) => {
  expect(Object.values(fitImageDimensions(width, height))).toEqual(fitted);
});
