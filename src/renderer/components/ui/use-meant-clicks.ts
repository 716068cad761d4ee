import { type MouseEvent, type PointerEvent, useLayoutEffect, useRef } from 'react';

/** What has come up under a resting pointer takes clicks after so long. */
const REST_MS = 500;

/** Drops clicks that were meant for what stood in the place before, which `layout` tells. A double click counts once. */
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
