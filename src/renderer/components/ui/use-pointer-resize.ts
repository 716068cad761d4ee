import { type PointerEvent, type RefObject, useEffect, useEffectEvent, useRef, useState } from 'react';

/** A pane that is dragged narrower than this is closed. */
const CLOSE_THRESHOLD_PX = 100;

interface PointerResizeOptions {
  /** The element whose edge the width is measured from. */
  containerRef: RefObject<HTMLElement | null>;
  /** Returns the width for a pointer at `clientX`. */
  measure(container: DOMRect, clientX: number): number;
  currentWidth: number;
  /** Called at most once for each frame. The last width is always reported. */
  onResize(px: number): void;
  onClose(): void;
  onDraggingChange?(dragging: boolean): void;
}

interface Drag {
  container: DOMRect;
  /** The distance between the pointer and the edge, so that the edge doesn't jump to the pointer. */
  offset: number;
  pending: number | null;
  frame: number;
  /** Ends the capture of the pointer. */
  release(): void;
}

/** Returns the handlers for the handle at the edge of a pane. */
export function usePointerResize(options: PointerResizeOptions) {
  const [dragging, setDragging] = useState(false);
  const drag = useRef<Drag>(null);

  const hand = () => {
    const { current } = drag;
    if (!current || current.pending === null) return;
    options.onResize(current.pending);
    current.pending = null;
  };
  const stop = () => {
    if (!drag.current) return;
    cancelAnimationFrame(drag.current.frame);
    drag.current.release();
    drag.current = null;
    document.body.style.cursor = '';
    document.body.style.userSelect = '';
    setDragging(false);
    options.onDraggingChange?.(false);
  };
  const endDrag = () => {
    hand();
    stop();
  };
  const onEnd = useEffectEvent(endDrag);
  const onGone = useEffectEvent(stop);

  useEffect(() => {
    if (!dragging) return;
    const watch = new AbortController();
    for (const end of ['pointerup', 'pointercancel', 'blur']) addEventListener(end, () => onEnd(), watch);
    const measureAgain = () => {
      const container = options.containerRef.current?.getBoundingClientRect();
      if (drag.current && container) drag.current.container = container;
    };
    addEventListener('resize', measureAgain, watch);
    return () => watch.abort();
  }, [dragging, options.containerRef]);
  useEffect(() => () => onGone(), []);

  return {
    dragging,
    onPointerDown(event: PointerEvent) {
      const container = options.containerRef.current?.getBoundingClientRect();
      if (event.button !== 0 || !container) return;
      event.preventDefault();
      const { currentTarget: handle, pointerId } = event;
      handle.setPointerCapture(pointerId);
      const release = () => handle.hasPointerCapture(pointerId) && handle.releasePointerCapture(pointerId);
      const offset = options.measure(container, event.clientX) - options.currentWidth;
      drag.current = { container, offset, pending: null, frame: 0, release };
      document.body.style.cursor = 'col-resize';
      document.body.style.userSelect = 'none';
      setDragging(true);
      options.onDraggingChange?.(true);
    },
    onPointerMove({ clientX }: PointerEvent) {
      const { current } = drag;
      if (!current) return;
      const width = options.measure(current.container, clientX) - current.offset;
      if (width < CLOSE_THRESHOLD_PX) {
        current.pending = null;
        options.onClose();
        stop();
        return;
      }
      if (current.pending === null) current.frame = requestAnimationFrame(hand);
      current.pending = width;
    },
    endDrag,
  };
}
