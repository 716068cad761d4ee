import { useEffect, useRef, useState } from 'react';

/** Natural frequency of the spring that pulls the shown text towards its end, per second. */
const OMEGA = 2.5;
const DAMPING = 2 * OMEGA;
const MAX_TICK_DT_MS = 32;
const MIN_VEL_CHARS_PER_SEC = 8;

export interface Reveal {
  /** Characters that are shown, with fractions. */
  position: number;
  /** Characters per second. */
  velocity: number;
}

/** One step of the spring towards the end of a text. It never goes back, nor past the end. */
export function stepReveal({ position, velocity }: Reveal, end: number, elapsedMs: number): Reveal {
  const dt = Math.min(elapsedMs, MAX_TICK_DT_MS) / 1000;
  const from = Math.min(position, end);
  let next = velocity + (OMEGA ** 2 * (end - from) - DAMPING * velocity) * dt;
  if (end - from > 0.5) next = Math.max(next, MIN_VEL_CHARS_PER_SEC);
  return { position: Math.min(end, Math.max(from, from + next * dt)), velocity: next };
}

const segmenter = new Intl.Segmenter();
/** No character is longer, as a person counts them. */
const LONGEST_CHARACTER = 40;

/** Where the text can be cut next to the index without cutting an emoji or an accented letter. */
export function characterStart(text: string, index: number): number {
  if (index >= text.length) return text.length;
  const start = Math.max(0, index - LONGEST_CHARACTER);
  const around = text.slice(start, index + LONGEST_CHARACTER);
  return start + (segmenter.segment(around).containing(index - start)?.index ?? 0);
}

/** What arrives in bursts flows in steadily. Returns the text as far as it shows. */
export function useStreamingText(source: string, isDone: boolean): string {
  const [shown, setShown] = useState(isDone ? source.length : 0);
  const reveal = useRef<Reveal>({ position: shown, velocity: 0 });
  const target = useRef(source);
  target.current = source;
  const isRunning = useRef(false);

  useEffect(() => {
    if (isDone) {
      reveal.current = { position: source.length, velocity: 0 };
      return;
    }
    if (isRunning.current || reveal.current.position >= source.length) return;
    isRunning.current = true;
    let latest = performance.now();
    let frame = requestAnimationFrame(function tick(now) {
      const text = target.current;
      reveal.current = stepReveal(reveal.current, text.length, now - latest);
      latest = now;
      const { position, velocity } = reveal.current;
      if (position >= text.length - 0.5 && Math.abs(velocity) < 1) {
        reveal.current = { position: text.length, velocity: 0 };
        isRunning.current = false;
        setShown(text.length);
      } else {
        setShown(Math.floor(position));
        frame = requestAnimationFrame(tick);
      }
    });
    stop.current = () => {
      cancelAnimationFrame(frame);
      isRunning.current = false;
    };
  }, [source, isDone]);

  const stop = useRef(() => {});
  useEffect(() => {
    if (isDone) stop.current();
    return () => stop.current();
  }, [isDone]);
  return isDone ? source : source.slice(0, characterStart(source, shown));
}
