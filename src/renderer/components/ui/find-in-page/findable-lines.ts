import { type RefObject, useLayoutEffect } from 'react';

/** A line of a long text, of which the page has only the lines near the view. */
export interface FindableLine {
  /** Stays the same while the line's text changes. The line begins in or right after an element with this `data-line`. */
  id: number;
  text: string;
  /** How far the line is below the top of the text's element, in pixels. */
  top: number;
}

type ReadLines = () => readonly FindableLine[];

/** By the element in which the lines are drawn. */
const texts = new Map<Element, ReadLines>();
const listeners = new Set<(element: Element) => void>();

/**
 * Lets people find all lines of a text, drawn or not. The element needs `data-find-exclude`, or its drawn lines would be
 * found twice. `read` must stay the same function until the lines change.
 */
export function useFindableLines(text: RefObject<Element | null>, read: ReadLines) {
  useLayoutEffect(() => {
    const { current: element } = text;
    if (!element) return;
    texts.set(element, read);
    return () => void texts.delete(element);
  }, [text, read]);
  // Without dependencies: each time, other lines may have been drawn.
  useLayoutEffect(() => {
    if (text.current) for (const listener of listeners) listener(text.current);
  });
}

export const linesReaderOf = (element: Element): ReadLines | undefined => texts.get(element);

/** Returns the element of the text in which something stands. */
export const textAround = (inner: Element | null): Element | null =>
  [...texts.keys()].find((element) => element.contains(inner)) ?? null;

/** Calls the listener when a text has drawn lines. Returns what ends it. */
export function onLinesDrawn(listener: (element: Element) => void): () => void {
  listeners.add(listener);
  return () => void listeners.delete(listener);
}

/** Returns where the lines of a text begin that are drawn, by the lines' ids. */
export const drawnLines = (text: Element): Map<number, Element> =>
  new Map(
    Array.from(text.querySelectorAll<HTMLElement>('[data-line]'), (element) => [Number(element.dataset.line), element]),
  );
