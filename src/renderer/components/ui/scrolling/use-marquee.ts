import { useRef } from 'react';
import { prefersReducedMotion } from '../motion/reduced-motion';

const FADE_PX = 12;
const PIXELS_PER_SECOND = 40;
const MIN_SECONDS = 0.6;

/** Fades out the end of a label that is cut without an ellipsis. */
export const MARQUEE_MASK_REST = `linear-gradient(to right, #000 calc(100% - ${FADE_PX}px), transparent)`;
const MASK_SCROLLING = `linear-gradient(to right, transparent, #000 ${FADE_PX}px calc(100% - ${FADE_PX}px), transparent)`;

/**
 * Moves a label that doesn't fit while the pointer is on its row. The clip hides what doesn't fit, and must have
 * `MARQUEE_MASK_REST`. The track within it must keep the label on one line.
 */
export function useMarquee() {
  const rowRef = useRef<HTMLDivElement & HTMLButtonElement>(null);
  const clipRef = useRef<HTMLDivElement>(null);
  const trackRef = useRef<HTMLDivElement>(null);
  /** The number of the latest movement. The end of an earlier one is ignored. */
  const latest = useRef(0);

  const slide = (track: HTMLElement, offset: number, timing: string, onEnd: () => void) => {
    track.style.transition = prefersReducedMotion() ? 'none' : `translate ${timing}`;
    track.style.translate = `${offset}px`;
    const movement = ++latest.current;
    void Promise.allSettled(track.getAnimations().map(({ finished }) => finished)).then(() => {
      if (movement === latest.current) onEnd();
    });
  };

  const startMarquee = () => {
    const { current: clip } = clipRef;
    const { current: track } = trackRef;
    if (!clip || !track || track.offsetWidth <= clip.clientWidth) return;
    const distance = track.offsetWidth - clip.clientWidth + FADE_PX;
    clip.style.mask = MASK_SCROLLING;
    slide(track, -distance, `${Math.max(MIN_SECONDS, distance / PIXELS_PER_SECOND)}s linear`, () => {
      if (!rowRef.current?.matches(':hover')) endMarquee();
    });
  };

  const endMarquee = () => {
    const { current: clip } = clipRef;
    const { current: track } = trackRef;
    if (clip && track) slide(track, 0, '0.2s ease-out', () => (clip.style.mask = MARQUEE_MASK_REST));
  };

  return { rowRef, clipRef, trackRef, startMarquee, endMarquee };
}
