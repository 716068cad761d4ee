import { type RefObject, useLayoutEffect, useState } from 'react';
import { flushSync } from 'react-dom';
import { areSame } from '../../components/ui/are-same';

/** How many lines are drawn beyond the view. */
const MARGIN = 40;
/** Lines are drawn in steps of so many, so that few scrolls draw anything. */
const STEP = 32;

/**
 * Returns which lines are near the view, and how large a letter is: where the window is zoomed, a line is not exactly as
 * high as its style says. `letter` holds one letter.
 */
export function useNearLines(scroller: RefObject<HTMLElement | null>, letter: RefObject<HTMLElement | null>) {
  const [near, setNear] = useState({ first: 0, last: 2 * MARGIN, letterWidth: 7.2, lineHeight: 18, width: 0 });
  useLayoutEffect(() => {
    const { current: view } = scroller;
    const { current: sample } = letter;
    if (!view || !sample) return;
    const measure = () => {
      const { width: letterWidth, height: lineHeight } = sample.getBoundingClientRect();
      if (!lineHeight) return; // hidden
      const top = view.scrollTop / lineHeight;
      const bottom = top + view.clientHeight / lineHeight;
      const next = {
        first: Math.max(Math.floor((top - MARGIN) / STEP) * STEP, 0),
        last: Math.ceil((bottom + MARGIN) / STEP) * STEP,
        letterWidth,
        lineHeight,
        width: view.clientWidth,
      };
      setNear((now) => (areSame(Object.values(now), Object.values(next)) ? now : next));
    };
    measure();
    // Drawn later, the text would be missing for a moment after a long way.
    const onScroll = () => flushSync(measure);
    const sizes = new ResizeObserver(onScroll);
    sizes.observe(view);
    sizes.observe(sample);
    view.addEventListener('scroll', onScroll, { passive: true });
    return () => {
      sizes.disconnect();
      view.removeEventListener('scroll', onScroll);
    };
  }, [scroller, letter]);
  return near;
}
