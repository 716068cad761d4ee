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
