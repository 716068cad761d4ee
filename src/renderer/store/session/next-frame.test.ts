import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { onNextFrame } from './next-frame';

beforeEach(() => {
  vi.useFakeTimers();
});

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

test.each([
  { window: 'shown', drawsFrames: true, waitMs: 16 },
  { window: 'hidden', drawsFrames: false, waitMs: 250 },
])('a window that is $window does what was due, and once', ({ drawsFrames, waitMs }) => {
  vi.stubGlobal('requestAnimationFrame', (draw: () => void) => (drawsFrames ? setTimeout(draw, 16) : null));
  vi.stubGlobal('cancelAnimationFrame', clearTimeout);
  const task = vi.fn();
  onNextFrame(task);
  vi.advanceTimersByTime(waitMs - 1);
  expect(task).not.toHaveBeenCalled();
  vi.advanceTimersByTime(1000);
  expect(task).toHaveBeenCalledTimes(1);
});
