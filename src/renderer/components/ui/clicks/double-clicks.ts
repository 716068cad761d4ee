import type { MouseEvent } from 'react';

/** Longer than two clicks of a double click are apart. */
const DOUBLE_CLICK_MS = 500;

/** When a click last did something here. */
let actedAt = Number.NEGATIVE_INFINITY;

/**
 * For what sends, answers or ends something, and for buttons that take each other's place: a double click does
 * what a single one does, also where its first half has brought up another such button.
 */
export const asOneClick =
  <Target extends Element>(act: (click: MouseEvent<Target>) => void) =>
  (click: MouseEvent<Target>) => {
    if (click.detail > 1 && click.timeStamp - actedAt < DOUBLE_CLICK_MS) return;
    actedAt = click.timeStamp;
    act(click);
  };
