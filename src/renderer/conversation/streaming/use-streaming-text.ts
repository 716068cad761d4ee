import { useCallback, useContext, useEffect, useEffectEvent, useRef, useState } from 'react';
import { InViewContext } from './in-view';

/** The natural frequency of the spring that pulls the shown text towards its end, per second. */
const OMEGA = 2.5;
const DAMPING = 2 * OMEGA;
const MAX_TICK_DT_MS = 32;
const MIN_VEL_CHARS_PER_SEC = 8;

export interface Reveal {
  /** How many characters are shown, with fractions. */
  position: number;
  /** Characters per second. */
  velocity: number;
}

/**
 * Returns the next step of the spring towards the end of a text. The text never gets shorter, nor longer than it is.
 */
export function stepReveal({ position, velocity }: Reveal, end: number, elapsedMs: number): Reveal {
  const dt = Math.min(elapsedMs, MAX_TICK_DT_MS) / 1000;
  const from = Math.min(position, end);
  let next = velocity + (OMEGA ** 2 * (end - from) - DAMPING * velocity) * dt;
  if (end - from > 0.5) next = Math.max(next, MIN_VEL_CHARS_PER_SEC);
  return { position: Math.min(end, Math.max(from, from + next * dt)), velocity: next };
}

const segmenter = new Intl.Segmenter();
/** In UTF-16 units. No character is longer, as people count characters. */
const LONGEST_CHARACTER = 40;

/** Returns where the text can be cut near the index without cutting an emoji or an accented letter. */
export function characterStart(text: string, index: number): number {
  if (index >= text.length) return text.length;
  const start = Math.max(0, index - LONGEST_CHARACTER);
  const around = text.slice(start, index + LONGEST_CHARACTER);
  return start + (segmenter.segment(around).containing(index - start)?.index ?? 0);
}

/**
 * Shows a text that arrives in bursts at an even pace. Returns the part that shows by now, or all of it if nobody
 * looks.
 */
export function useStreamingText(source: string, isDone: boolean): string {
  const isInView = useContext(InViewContext);
  const [shown, setShown] = useState(isDone ? source.length : 0);
  const reveal = useRef<Reveal>({ position: shown, velocity: 0 });
  /** The animation frame that was asked for, or 0 while the text rests. */
  const frame = useRef(0);

  const rest = useCallback(() => {
    cancelAnimationFrame(frame.current);
    frame.current = 0;
  }, []);

  /** Returns whether the end is reached. */
  const advance = useEffectEvent((elapsedMs: number) => {
    const end = source.length;
    const next = stepReveal(reveal.current, end, elapsedMs);
    const isThere = !isInView() || (next.position >= end - 0.5 && Math.abs(next.velocity) < 1);
    reveal.current = isThere ? { position: end, velocity: 0 } : next;
    setShown(Math.floor(reveal.current.position));
    return isThere;
  });

  useEffect(() => {
    if (isDone) {
      rest();
      reveal.current = { position: source.length, velocity: 0 };
      setShown(source.length);
      return;
    }
    if (reveal.current.position > source.length) {
      // The agent has begun the text again.
      reveal.current = { position: source.length, velocity: 0 };
      setShown(source.length);
    }
    if (!isInView()) {
      rest();
      advance(0);
    }
    if (frame.current !== 0 || reveal.current.position === source.length) return;
    let latest = performance.now();
    frame.current = requestAnimationFrame(function tick(now) {
      const isThere = advance(now - latest);
      latest = now;
      frame.current = isThere ? 0 : requestAnimationFrame(tick);
    });
  }, [source, isDone, isInView, rest]);
  useEffect(() => rest, [rest]);
  return isDone ? source : source.slice(0, characterStart(source, shown));
}
