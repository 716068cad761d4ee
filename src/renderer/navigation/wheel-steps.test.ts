import { expect, test } from 'vitest';
import { createWheelSteps } from './wheel-steps';

type Turn = [time: number, amount: number, across?: number];

test.each<[string, Turn[], number[]]>([
  [
    'each notch of a mouse',
    [
      [0, 120],
      [30, 120],
      [60, -240],
    ],
    [1, 1, -2],
  ],
  [
    'small movements of a touchpad once they make a notch',
    [
      [0, 6],
      [10, 60],
      [20, 60],
      [30, 6],
    ],
    [0, 0, 1, 0],
  ],
  [
    'a lone small flick',
    [
      [0, -20],
      [500, -20],
      [510, -20],
    ],
    [-1, -1, 0],
  ],
  ['sideways, where that is the larger part', [[0, 10, -120]], [-1]],
  [
    'not what is left of the other direction',
    [
      [0, 6],
      [10, 110],
      [20, -60],
      [30, -60],
    ],
    [0, 0, 0, -1],
  ],
])('a wheel steps by %s', (_, turns, steps) => {
  const stepsOf = createWheelSteps();
  const made = turns.map(([timeStamp, wheelDeltaY, wheelDeltaX = 0]) =>
    stepsOf({ timeStamp, wheelDeltaX, wheelDeltaY, deltaX: 0, deltaY: 0 }),
  );
  expect(made.map((step) => step + 0)).toEqual(steps); // no -0
});

test('a swipe that was running out at the start makes no steps, and the next movement does', () => {
  const stepsOf = createWheelSteps(1000);
  const times = [1010, 1030, 1050, 1200];
  expect(times.map((timeStamp) => stepsOf({ deltaX: 0, deltaY: 40, timeStamp }))).toEqual([0, 0, 0, -1]);
});
