import { type PointerEvent, type RefObject, useEffect, useEffectEvent, useRef, useState } from 'react';

// The parts of every scrollbar, even of one that measures no element, like a terminal's.

/** The thumb's place in the track, in pixels. */
export interface ThumbGeometry {
  top: number;
  height: number;
}

export const MIN_THUMB_HEIGHT = 20;
/** How far above or below the thumb the pointer still grabs it. */
const THUMB_HIT_PADDING = 8;
const INTERACTIVE_RAIL_WIDTH = 20;
const NO_THUMB: ThumbGeometry = { top: 0, height: 0 };

interface ThumbSource {
  trackRef: RefObject<HTMLElement | null>;
  /** The time from the last movement until the thumb disappears, in milliseconds. */
  hideDelay: number;
  /** Returns null where there is nothing to scroll. */
  measure(trackHeight: number): ThumbGeometry | null;
  /**
   * Also calls `update` once the page is laid out: measuring earlier would lay it out twice. Must be memoised, since a new
   * function means a new source. Returns a function that ends the subscription.
   */
  subscribe(update: (showAndFade: boolean) => void): () => void;
}

export function useFadingScrollbarThumb({ trackRef, hideDelay, measure, subscribe }: ThumbSource) {
  const [thumbStyle, setThumbStyle] = useState(NO_THUMB);
  const [visible, setVisible] = useState(false);
  const hiding = useRef<ReturnType<typeof setTimeout>>(undefined);
  const update = useEffectEvent((showAndFade: boolean) => {
    const { top, height } = measure(trackRef.current?.clientHeight ?? 0) ?? NO_THUMB;
    setThumbStyle((last) => (last.top === top && last.height === height ? last : { top, height }));
    if (height === 0) return setVisible(false);
    if (!showAndFade) return;
    setVisible(true);
    clearTimeout(hiding.current);
    hiding.current = setTimeout(() => setVisible(false), hideDelay);
  });
  useEffect(() => {
    const unsubscribe = subscribe((showAndFade) => update(showAndFade));
    return () => {
      unsubscribe();
      clearTimeout(hiding.current);
    };
  }, [subscribe]);
  return { thumbStyle, visible };
}

/** Returns the handler for a press on the thumb. The pointer may leave the thumb until it is released. */
export function useScrollbarDrag(
  applyDelta: (deltaY: number) => void,
  onDraggingChange: (isDragging: boolean) => void,
) {
  const latest = useRef(applyDelta);
  useEffect(() => {
    latest.current = applyDelta;
  });
  return (press: PointerEvent<HTMLElement>) => {
    if (press.button !== 0) return;
    press.preventDefault();
    press.stopPropagation();
    press.currentTarget.setPointerCapture(press.pointerId);
    onDraggingChange(true);

    let lastY = press.clientY;
    const drag = new AbortController();
    const { signal } = drag;
    signal.addEventListener('abort', () => onDraggingChange(false));
    const end = () => drag.abort();
    const move = ({ clientY }: globalThis.PointerEvent) => {
      latest.current(clientY - lastY);
      lastY = clientY;
    };
    addEventListener('pointermove', move, { signal });
    for (const type of ['pointerup', 'pointercancel', 'blur']) addEventListener(type, end, { signal });
    press.currentTarget.addEventListener('lostpointercapture', end, { signal });
  };
}

interface ScrollbarTrackProps {
  trackRef: RefObject<HTMLDivElement | null>;
  thumbWidth: number;
  /** Pixels between the thumb and the right edge. */
  inset: number;
  /** In seconds. */
  fadeDuration: number;
  thumbStyle: ThumbGeometry;
  visible: boolean;
  /** If given, the thumb can be dragged. */
  onThumbPointerDown?(event: PointerEvent<HTMLElement>): void;
  onHoverChange?(isHovering: boolean): void;
}

/** Covers the right edge of the nearest positioned ancestor. */
export function ScrollbarTrack({
  trackRef,
  thumbWidth,
  inset,
  fadeDuration,
  thumbStyle: { top, height },
  visible,
  onThumbPointerDown,
  onHoverChange,
}: ScrollbarTrackProps) {
  const width = thumbWidth + 2 * Math.abs(inset);
  return (
    <div
      ref={trackRef}
      aria-hidden="true"
      style={{ width: onThumbPointerDown ? Math.max(width, INTERACTIVE_RAIL_WIDTH) : width }}
      className="z-scrollbar pointer-events-none absolute inset-y-0 right-0"
    >
      {onThumbPointerDown && (
        <div
          className="pointer-events-auto absolute inset-0"
          onPointerEnter={() => onHoverChange?.(true)}
          onPointerLeave={() => onHoverChange?.(false)}
        >
          {height > 0 && (
            <div
              className="absolute inset-x-0"
              style={{ top: Math.max(0, top - THUMB_HIT_PADDING), height: height + 2 * THUMB_HIT_PADDING }}
              onPointerDown={onThumbPointerDown}
            />
          )}
        </div>
      )}
      <div
        className="bg-foreground/15 pointer-events-none absolute rounded-full"
        style={{
          top,
          height,
          width: thumbWidth,
          right: inset,
          opacity: visible ? 1 : 0,
          transition: visible ? 'none' : `opacity ${fadeDuration}s cubic-bezier(0.4, 0, 0.2, 1)`,
        }}
      />
    </div>
  );
}
