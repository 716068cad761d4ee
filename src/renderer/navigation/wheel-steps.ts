/** The amount that one notch of a mouse wheel reports. */
const NOTCH = 120;
/** After a pause of this length, a wheel event begins a new movement. */
const PAUSE_MS = 80;
const SMALLEST_FLICK = 0.1;

/** `wheelDeltaX` and `wheelDeltaY` are Chromium's older amounts. One notch has the same amount on all systems. */
type WheelAmounts = Pick<WheelEvent, 'deltaX' | 'deltaY' | 'timeStamp'> & {
  wheelDeltaX?: number;
  wheelDeltaY?: number;
};

/**
 * Returns a function that turns wheel events into steps: one for a notch of a mouse, one for enough small movements of
 * a touchpad, and one for a single small flick. Positive is away from the user, or to the left. A movement that goes on
 * since before the `start` makes no steps: a swipe runs out for a second or more after the fingers have left.
 */
export function createWheelSteps(start = Number.NEGATIVE_INFINITY): (event: WheelAmounts) => number {
  let gathered = 0;
  let latest = start;
  let isRunningOut = true;
  return ({ deltaX, deltaY, wheelDeltaX = -3 * deltaX, wheelDeltaY = -3 * deltaY, timeStamp }) => {
    const spin = (Math.abs(wheelDeltaX) > Math.abs(wheelDeltaY) ? wheelDeltaX : wheelDeltaY) / NOTCH;
    const isAlone = timeStamp - latest > PAUSE_MS;
    latest = timeStamp;
    if (isAlone) isRunningOut = false;
    if (isRunningOut) return 0;
    if (spin * gathered < 0) gathered = 0;
    gathered += spin;
    const steps = Math.trunc(gathered);
    gathered -= steps;
    if (steps !== 0 || !isAlone || Math.abs(spin) < SMALLEST_FLICK) return steps;
    gathered = 0;
    return Math.sign(spin);
  };
}
