import { beforeEach, expect, test, vi } from 'vitest';
import { FanOut, type FanState, FOLDED, spawnDelay } from './fan-out';

beforeEach(() => {
  vi.useFakeTimers({ now: 0 });
  return () => vi.useRealTimers();
});

/** Records each change of the row, with the time since the last mark. */
function watch() {
  const seen: string[] = [];
  let start = 0;
  let state: FanState = FOLDED;
  const fan = new FanOut((next) => {
    state = next;
    seen.push(`${Date.now() - start} ${next.phase} ${next.departed}`);
  });
  const mark = () => {
    start = Date.now();
    return seen.splice(0);
  };
  return { fan, mark, getState: () => state };
}

// Timers count whole milliseconds.
test.each([
  { count: 1, open: 52, folded: 202 },
  { count: 2, open: 127, folded: 202 },
  { count: 3, open: 213, folded: 303 },
  { count: 4, open: 267, folded: 357 },
  { count: 5, open: 279, folded: 369 },
])('fans $count out in $open ms and back in $folded ms', ({ count, open, folded }) => {
  const { fan, mark, getState } = watch();
  fan.expand(count);
  vi.advanceTimersByTime(1000);
  expect(mark().at(-1)).toBe(`${open} open ${count - 1}`);
  fan.collapse(count);
  vi.advanceTimersByTime(1000);
  expect(mark().at(-1)).toBe(`${folded} folded 0`);
  expect(getState().phase).toBe('folded');
});

test('sends them off ever quicker', () => {
  const delays = (count: number) => Array.from({ length: count }, (_, index) => +spawnDelay(index, count).toFixed(1));
  expect([3, 4, 5].map(delays)).toEqual([
    [0, 100.5, 150],
    [0, 89.5, 155.2, 187.5],
    [0, 69.2, 125.6, 167.1, 187.5],
  ]);
});

test.each([
  { after: 50, steps: ['0 collapsing 1', '0 collapsing 0', '112 folded 0'] },
  { after: 120, steps: ['0 collapsing 2', '90 collapsing 1', '190 collapsing 0', '303 folded 0'] },
])('folds from where it is when it is left after $after ms', ({ after, steps }) => {
  const { fan, mark } = watch();
  fan.expand(3);
  vi.advanceTimersByTime(after);
  mark();
  fan.collapse(3);
  vi.advanceTimersByTime(1000);
  expect(mark()).toEqual(steps);
});

test('goes on folding when it is left once more, and turns round when it is entered', () => {
  const { fan, mark } = watch();
  fan.expand(3);
  vi.advanceTimersByTime(1000);
  fan.collapse(3);
  vi.advanceTimersByTime(100);
  fan.collapse(3);
  mark();
  fan.expand(3);
  vi.advanceTimersByTime(1000);
  expect(mark()).toEqual(['0 expanding 1', '100 expanding 2', '213 open 2']);
});
