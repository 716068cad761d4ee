import { type MouseEvent, type PointerEvent, useLayoutEffect, useRef } from 'react';
import { takesEachClick } from './double-clicks';

/** After this time, people have seen what is new under their resting pointer. */
const REST_MS = 500;
/** An earlier movement of the pointer began before people could see what is new. */
const REACTION_MS = 300;

/** When clicks count after a change, in milliseconds. One of the two is enough. */
interface Signs {
  /** From then on, all of them do. */
  rest: number;
  /** From then on, those do before which the pointer has moved there. */
  movement: number;
}

/** For lists in which a person's own clicks move the rows. */
const IN_LIST: Signs = { rest: REST_MS, movement: 0 };
/** For what a person has opened. */
export const WHEN_OPENED: Signs = { rest: REST_MS, movement: REACTION_MS };
/** For what comes by itself and sends an answer at once: the pointer may be on its way to something else. */
export const WHEN_SEEN: Signs = { rest: REST_MS, movement: Number.POSITIVE_INFINITY };
/** For what comes up just where people point at something else. */
export const WHEN_POINTED_AT: Signs = { rest: Number.POSITIVE_INFINITY, movement: REACTION_MS };

/**
 * Ignores clicks that were meant for what was there before `layout` changed. Of a double click, only the first counts.
 * Clicks that a key or an assistive tool makes always count.
 */
export function useMeantClicks(layout: unknown, { rest, movement }: Signs = IN_LIST) {
  const shownAt = useRef(Number.POSITIVE_INFINITY);
  const isPointedAt = useRef(false);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each change counts
  useLayoutEffect(() => {
    shownAt.current = Number.POSITIVE_INFINITY;
    isPointedAt.current = false;
    const frame = requestAnimationFrame(() => {
      shownAt.current = performance.now(); // there is no frame while the window is hidden
    });
    return () => cancelAnimationFrame(frame);
  }, [layout]);
  return {
    onPointerMove({ movementX, movementY, timeStamp }: PointerEvent) {
      if ((movementX || movementY) && timeStamp - shownAt.current >= movement) isPointedAt.current = true;
    },
    onClickCapture(click: MouseEvent) {
      if (click.detail === 0 || takesEachClick(click)) return;
      const isTouch = (click.nativeEvent as globalThis.PointerEvent).pointerType === 'touch'; // which moves nothing
      const isMeant = isPointedAt.current || click.timeStamp - shownAt.current >= (isTouch ? REST_MS : rest);
      isPointedAt.current = false; // the next click needs its own
      if (!isMeant || click.detail > 1) click.stopPropagation();
    },
  };
}
