import { type RefObject, useLayoutEffect, useState } from 'react';
import { flushSync } from 'react-dom';
import { areSame } from '../../components/ui/are-same';

/** In pixels, beyond the window. More than `useNearViewport` looks ahead, so that what it finds near is then drawn. */
const MARGIN = 1200;
/** The part grows and moves in steps, so that few scrolls draw anything. */
const STEP = 600;

/**
 * Returns which part of an element is near the view, whatever scrolls it, and how large a letter is: where the window is
 * zoomed, a line is not exactly as high as its style says. `letter` holds one letter. `measure` is for what has moved
 * without a scroll.
 */
export function useNearPart(element: RefObject<HTMLElement | null>, letter: RefObject<HTMLElement | null>) {
  const [near, setNear] = useState({ top: 0, bottom: MARGIN, letterWidth: 7.2, lineHeight: 18, width: 0 });
  const [measure] = useState(() => () => {
    const box = element.current?.getBoundingClientRect();
    const { width: letterWidth = 0, height: lineHeight = 0 } = letter.current?.getBoundingClientRect() ?? {};
    if (!box || !lineHeight) return; // hidden
    const next = {
      top: Math.floor((-box.top - MARGIN) / STEP) * STEP,
      bottom: Math.ceil((innerHeight - box.top + MARGIN) / STEP) * STEP,
      letterWidth,
      lineHeight,
      width: element.current?.parentElement?.clientWidth ?? 0,
    };
    setNear((now) => (areSame(Object.values(now), Object.values(next)) ? now : next));
  });
  useLayoutEffect(() => {
    const { current: measured } = element;
    if (!measured?.parentElement) return;
    measure();
    // Drawn later, the text would be missing for a moment after a long way.
    const measureNow = () => flushSync(measure);
    const sizes = new ResizeObserver(measureNow);
    sizes.observe(measured.parentElement);
    const onScroll = ({ target }: Event) => {
      if (target instanceof Node && target.contains(measured)) measureNow();
    };
    document.addEventListener('scroll', onScroll, { capture: true, passive: true });
    return () => {
      sizes.disconnect();
      document.removeEventListener('scroll', onScroll, { capture: true });
    };
  }, [element, measure]);
  return [near, measure] as const;
}
