import { type MouseEvent, type PointerEvent, useLayoutEffect, useRef } from 'react';

/** How long after a change of the layout a pointer that hasn't moved must wait until its clicks count. */
const REST_MS = 500;

/** Ignores clicks that were meant for what was there before `layout` changed. Of a double click, only the first counts. */
export function useMeantClicks(layout: unknown) {
  const changedAt = useRef(Number.NEGATIVE_INFINITY);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each change counts
  useLayoutEffect(() => {
    changedAt.current = performance.now();
  }, [layout]);
  return {
    onPointerMove({ movementX, movementY }: PointerEvent) {
      if (movementX || movementY) changedAt.current = Number.NEGATIVE_INFINITY; // the user sees where they point
    },
    onClickCapture(click: MouseEvent) {
      const isByKey = click.detail === 0;
      const isMeant = click.detail === 1 && click.timeStamp - changedAt.current >= REST_MS;
      if (!isByKey && !isMeant) click.stopPropagation();
    },
  };
}
