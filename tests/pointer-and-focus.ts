import { beforeAll } from 'vitest';
import { userEvent } from 'vitest/browser';

/** All files of a page share its pointer: what lies under it would take itself for hovered from the start. */
beforeAll(() =>
  userEvent.hover(document.documentElement, { position: { x: innerWidth - 2, y: innerHeight - 2 }, force: true }),
);

/** Else the first click of a test would bring the focus into the window, which then reads anew what others may have changed. */
beforeAll(() => window.focus());
