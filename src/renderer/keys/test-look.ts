import { passTime, SETTLE_MS } from './settled';

/** Call this in a test file whose people look at what is new before they click on it. */
export const lookBeforeClicks = () => addEventListener('pointerdown', () => passTime(SETTLE_MS), { capture: true });
