import { expect, test } from 'vitest';
import {
  COMET,
  COMET_LAYER_OPACITY,
  cometSetHarmonic,
  createComet,
  HARMONICS,
  paceForTokenRate,
  stepComet,
  TAIL_S,
  trailPathD,
} from './working-comet';

test('the comet never jumps, whatever the agent changes to and when', () => {
  const comet = createComet(HARMONICS.waiting);
  expect(comet.trail.length).toBe(31);
  let [x, y] = [comet.trail.at(-1)?.x ?? 0, comet.trail.at(-1)?.y ?? 0];
  let longest = 0;
  for (let frame = 0; frame < 1200; frame += 1) {
    if (frame % 97 === 0) cometSetHarmonic(comet, HARMONICS.working);
    if (frame % 97 === 40) cometSetHarmonic(comet, HARMONICS.thinking);
    stepComet(comet, 1 / 240);
    const head = comet.trail.at(-1) ?? { x: 0, y: 0 };
    longest = Math.max(longest, Math.hypot(head.x - x, head.y - y));
    [x, y] = [head.x, head.y];
  }
  expect(longest).toBeLessThan(0.5);
  expect(comet.t - (comet.trail[0]?.t ?? 0)).toBeLessThanOrEqual(TAIL_S);
});

test('after a change the figure closes again', () => {
  const comet = createComet(HARMONICS.waiting);
  cometSetHarmonic(comet, HARMONICS.working);
  for (let frame = 0; frame < 100; frame += 1) stepComet(comet, 0.02);
  const { h, thX, thY } = comet.engine;
  const off = (h.delta + (h.a / h.b) * thY - thX) / ((2 * Math.PI) / h.b);
  expect(off).toBeCloseTo(Math.round(off));
});

test('a window that was hidden for long moves the comet by one short step', () => {
  const comet = createComet(HARMONICS.thinking);
  stepComet(comet, 3600, 1);
  expect(comet.t).toBeCloseTo(TAIL_S + 0.1);
});

test('more tokens make it faster, up to a limit', () => {
  expect([-5, 0, 40, 120].map((rate) => paceForTokenRate(rate))).toEqual([1, 1, 1.3, 1.45]);
  expect(1 - (1 - COMET_LAYER_OPACITY) ** COMET.FADE_STEPS).toBeCloseTo(0.75);
});

test('the path begins at the head', () => {
  const trail = [
    { x: 1, y: 2, t: 0 },
    { x: 3.456, y: 4, t: 1 },
  ];
  expect(trailPathD(trail)).toBe('M 3.46 4.00 L 1.00 2.00');
});
