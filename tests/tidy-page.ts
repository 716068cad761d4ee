import { afterEach, beforeAll } from 'vitest';
import { userEvent } from 'vitest/browser';
import { cleanup } from 'vitest-browser-react';

/**
 * Moves the pointer away. All test files of a page share it, and an element under it would be hovered from the start.
 */
beforeAll(() =>
  userEvent.hover(document.documentElement, { position: { x: innerWidth - 2, y: innerHeight - 2 }, force: true }),
);

/**
 * Focuses the window. Otherwise the first click of a test would do so, and the window would then read again what others
 * may have changed.
 */
beforeAll(() => window.focus());

/** Removes what a test has shown before its session ends, without which most components can't be drawn. */
afterEach(() => cleanup());

/**
 * Lets the second half of a double click come as soon as from a person's hand. A busy machine may take a second for it,
 * which the application would take for two clicks.
 */
let clickedAt = 0;
addEventListener(
  'click',
  (click) => {
    if (click.isTrusted && click.detail > 1) Object.defineProperty(click, 'timeStamp', { value: clickedAt + 60 });
    clickedAt = click.timeStamp;
  },
  { capture: true },
);
