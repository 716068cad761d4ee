import type { MouseEvent } from 'react';
import { SETTLE_MS, timeOf } from '../../../keys/settled';

/** When a click last did something here. */
let actedAt = Number.NEGATIVE_INFINITY;

/**
 * For what sends, answers or ends something, and for buttons that take each other's place: a double click does what a
 * single one does, also where its first half has brought up another such button.
 */
export const asOneClick =
  <Target extends Element>(act: (click: MouseEvent<Target>) => void) =>
  (click: MouseEvent<Target>) => {
    if (click.detail > 1 && timeOf(click) - actedAt < SETTLE_MS) return;
    actedAt = timeOf(click);
    act(click);
  };
