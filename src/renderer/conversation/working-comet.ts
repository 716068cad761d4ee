// The comet that runs along a Lissajous figure while the agent is busy. Times are in simulated seconds, angles in radians.

/** x = sin(a·w·t + delta), y = sin(b·w·t), with w = 2π / periodS. */
export interface Harmonic {
  a: number;
  b: number;
  delta: number;
  periodS: number;
}

/** An axis between two harmonics: its speed changes from `v0` to `v1`, and its phase by `dth` in addition. */
export interface AxisTransition {
  th0: number;
  v0: number;
  v1: number;
  dth: number;
}

export interface LissajousEngine {
  h: Harmonic;
  /** The time at which the axes had the phases `thX` and `thY`. */
  tA: number;
  thX: number;
  thY: number;
  trans: { t0: number; durS: number; x: AxisTransition; y: AxisTransition } | null;
}

export interface TrailPoint {
  x: number;
  y: number;
  t: number;
}

export const TWO_PI = 2 * Math.PI;
/** The duration of a transition between two harmonics. */
export const TRANSITION_S = 1.5;
export const TAIL_S = 0.6;
export const MAX_FRAME_DT = 0.1;
/** The longest time between two points of the trail. */
export const SUBSTEP_S = 0.02;
/** The time constant with which the pace approaches its target. */
export const PACE_TAU_S = 1;
export const PACE_CURVE = { halfTps: 40, maxBoost: 0.6 };
export const PAD = 1;
export const COMET = { W: 16, H: 12, FADE_STEPS: 12, HEAD_OPACITY: 0.75, STROKE_WIDTH: 2 };
/** The opacity of one layer. All layers together have the opacity of the head. */
export const COMET_LAYER_OPACITY = 1 - (1 - COMET.HEAD_OPACITY) ** (1 / COMET.FADE_STEPS);

export const HARMONICS = {
  waiting: { a: 3, b: 4, delta: loopDelta(3), periodS: 3 },
  thinking: { a: 4, b: 5, delta: loopDelta(4), periodS: 4 },
  working: { a: 3, b: 5, delta: loopDelta(3), periodS: 3.5 },
} satisfies Record<string, Harmonic>;

function loopDelta(a: number) {
  return a % 2 === 0 ? Math.PI / 4 : Math.PI / 2;
}

export const omega = (harmonic: Harmonic) => TWO_PI / harmonic.periodS;

/** Returns the same angle in the range from -π to π. */
export const wrapNearest = (angle: number) => angle - TWO_PI * Math.round(angle / TWO_PI);

export const smoothstep = (u: number) => u * u * (3 - 2 * u);
/** The derivative of `smoothstep`. */
export const smoothstepD = (u: number) => 6 * u * (1 - u);
/** The integral of `smoothstep` from 0. */
export const smoothstepI = (u: number) => u ** 3 - u ** 4 / 2;

export function harmonicsEqual(p: Harmonic, q: Harmonic): boolean {
  return p.a === q.a && p.b === q.b && p.delta === q.delta && p.periodS === q.periodS;
}

export function createLissajous(h: Harmonic, t0 = 0): LissajousEngine {
  return { h, tA: t0, thX: h.delta, thY: 0, trans: null };
}

/** Ends a finished transition. */
export function commit(engine: LissajousEngine) {
  const { trans } = engine;
  if (!trans) return;
  const { t0, durS, x, y } = trans;
  const endPhase = ({ th0, v0, v1, dth }: AxisTransition) => wrapNearest(th0 + (durS * (v0 + v1)) / 2 + dth);
  engine.thX = endPhase(x);
  engine.thY = endPhase(y);
  engine.tA = t0 + durS;
  engine.trans = null;
}

/** Returns the phase and the speed of an axis at this time. */
export function axisAt(engine: LissajousEngine, t: number, axis: 'x' | 'y'): { th: number; v: number } {
  const { trans } = engine;
  const u = trans ? (t - trans.t0) / trans.durS : 1;
  if (trans && u < 1) {
    const { th0, v0, v1, dth } = trans[axis];
    const turned = smoothstepI(u);
    return {
      th: th0 + trans.durS * (v0 * (u - turned) + v1 * turned) + smoothstep(u) * dth,
      v: v0 + (v1 - v0) * smoothstep(u) + (smoothstepD(u) * dth) / trans.durS,
    };
  }
  commit(engine);
  const { h, tA, thX, thY } = engine;
  const v = (axis === 'x' ? h.a : h.b) * omega(h);
  return { th: (axis === 'x' ? thX : thY) + v * (t - tA), v };
}

export function lissajousPosition(engine: LissajousEngine, t: number) {
  return { x: Math.sin(axisAt(engine, t, 'x').th), y: Math.sin(axisAt(engine, t, 'y').th) };
}

/** Begins a transition to another harmonic. Neither place nor speed jumps, even in the middle of another transition. */
export function lissajousSetHarmonic(engine: LissajousEngine, h: Harmonic, t: number) {
  if (harmonicsEqual(h, engine.h)) return;
  const x = axisAt(engine, t, 'x');
  const y = axisAt(engine, t, 'y');
  const v1 = { x: h.a * omega(h), y: h.b * omega(h) };
  const xEnd = x.th + (TRANSITION_S * (x.v + v1.x)) / 2;
  const yEnd = y.th + (TRANSITION_S * (y.v + v1.y)) / 2;
  // The figure is closed when x is ahead of y by `delta`. Several shifts lead there, and the smallest is taken.
  const step = TWO_PI / h.b;
  const off = h.delta + (h.a / h.b) * yEnd - xEnd;
  engine.trans = {
    t0: t,
    durS: TRANSITION_S,
    x: { th0: x.th, v0: x.v, v1: v1.x, dth: off - step * Math.round(off / step) },
    y: { th0: y.th, v0: y.v, v1: v1.y, dth: 0 },
  };
  engine.h = h;
}

export interface Comet {
  engine: LissajousEngine;
  t: number;
  /** How many simulated seconds pass in one real second. */
  pace: number;
  /** Oldest first. */
  trail: TrailPoint[];
}

/** Makes a comet that has its whole tail from the start. */
export function createComet(harmonic: Harmonic): Comet {
  const engine = createLissajous(harmonic);
  const steps = Math.ceil(TAIL_S / SUBSTEP_S);
  const trail = Array.from({ length: steps + 1 }, (_, index) => pointAt(engine, (index / steps) * TAIL_S));
  return { engine, t: TAIL_S, pace: 1, trail };
}

export function stepComet(comet: Comet, stepSeconds: number, targetPace = 1) {
  const dt = Math.min(stepSeconds, MAX_FRAME_DT);
  comet.pace += (targetPace - comet.pace) * (1 - Math.exp(-dt / PACE_TAU_S));
  const advance = dt * comet.pace;
  const substeps = Math.max(1, Math.ceil(advance / SUBSTEP_S));
  for (let substep = 0; substep < substeps; substep += 1) {
    comet.t += advance / substeps;
    comet.trail.push(pointAt(comet.engine, comet.t));
  }
  const end = comet.trail.findIndex(({ t }) => t >= comet.t - TAIL_S);
  comet.trail.splice(0, Math.min(end, comet.trail.length - 2));
}

export function cometSetHarmonic(comet: Comet, harmonic: Harmonic) {
  lissajousSetHarmonic(comet.engine, harmonic, comet.t);
}

const pointAt = (engine: LissajousEngine, t: number) => toViewBox(lissajousPosition(engine, t), t);

export function toViewBox({ x, y }: { x: number; y: number }, t: number): TrailPoint {
  const { W, H } = COMET;
  return { x: W / 2 + (W / 2 - PAD) * x, y: H / 2 + (H / 2 - PAD) * y, t };
}

/** Returns the pace: 1 without tokens, and more the more tokens arrive per second. */
export function paceForTokenRate(tps: number, curve = PACE_CURVE): number {
  const rate = Math.max(0, tps);
  return 1 + (curve.maxBoost * rate) / (rate + curve.halfTps);
}

/** Returns the SVG path from the head to the end of the tail. */
export function trailPathD(trail: readonly TrailPoint[]): string {
  return `M ${trail
    .toReversed()
    .map(({ x, y }) => `${x.toFixed(2)} ${y.toFixed(2)}`)
    .join(' L ')}`;
}
