import { type RefObject, useEffect, useEffectEvent } from 'react';

const WHEEL_RATE = 0.005;
const MAX_WHEEL_DELTA = 80;

/** Calls `zoomBy` with a factor whenever somebody turns the wheel over the box while holding Ctrl or Cmd. */
export function useWheelZoom(box: RefObject<HTMLElement | null>, zoomBy: (factor: number, event: WheelEvent) => void) {
  const onWheel = useEffectEvent((event: WheelEvent) => {
    if (!event.ctrlKey && !event.metaKey) return;
    event.preventDefault(); // else the browser would zoom the window
    const delta = Math.min(Math.max(event.deltaY, -MAX_WHEEL_DELTA), MAX_WHEEL_DELTA);
    zoomBy(Math.exp(-delta * WHEEL_RATE), event);
  });
  useEffect(() => {
    const { current: element } = box;
    const listener = (event: WheelEvent) => onWheel(event);
    element?.addEventListener('wheel', listener, { passive: false });
    return () => element?.removeEventListener('wheel', listener);
  }, [box]);
}
