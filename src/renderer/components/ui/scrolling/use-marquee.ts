import { useRef } from 'react';
import { prefersReducedMotion } from '../motion/reduced-motion';

const PIXELS_PER_SECOND = 40;
const MIN_SECONDS = 0.6;

/**
 * Moves a label that doesn't fit while the pointer is on its row. The track is a block within a `faded-line`, no
 * wider than that, and has `dir="auto"`.
 */
export function useMarquee() {
  const trackRef = useRef<HTMLDivElement>(null);

  const slide = (track: HTMLElement, offset: number, timing: string) => {
    track.style.transition = prefersReducedMotion() ? 'none' : `translate ${timing}`;
    track.style.translate = `${offset}px`;
  };

  const startMarquee = () => {
    const { current: track } = trackRef;
    if (!track || track.scrollWidth <= track.clientWidth) return;
    const distance = track.scrollWidth - track.clientWidth;
    const seconds = Math.max(MIN_SECONDS, distance / PIXELS_PER_SECOND);
    slide(track, track.matches(':dir(rtl)') ? distance : -distance, `${seconds}s linear`);
  };

  const endMarquee = () => {
    if (trackRef.current) slide(trackRef.current, 0, '0.2s ease-out');
  };

  return { trackRef, startMarquee, endMarquee };
}
