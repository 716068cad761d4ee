import { type PointerEvent, type RefObject, useCallback, useEffect, useEffectEvent, useRef, useState } from 'react';

/** Raised at an element that is about to be scrolled by its thumb, or by the wheel over its rail. */
export const SCROLLBAR_USE_EVENT = 'vorn:scrollbar-use';
const announceUse = (scroller: Element | null) => scroller?.dispatchEvent(new Event(SCROLLBAR_USE_EVENT));

export interface ScrollbarLook {
  /** In milliseconds. */
  hideDelay?: number;
  /** In seconds. */
  fadeDuration?: number;
  thumbWidth?: number;
  /** Pixels between the thumb and the right edge. */
  inset?: number;
  /** Lets the thumb be dragged. */
  interactive?: boolean;
  /** The width of the strip in which the thumb can be grabbed. By default, it is as wide as people see. */
  railWidth?: number;
}

interface FadingScrollbarProps extends ScrollbarLook {
  /** The scrolling element. It must be in the same positioned container as the scrollbar. */
  scrollRef: RefObject<HTMLElement | null>;
}

/** Shows the scroll position of an element while it scrolls. */
export function FadingScrollbar({ scrollRef, ...look }: FadingScrollbarProps) {
  const watch = useCallback(
    (track: HTMLElement, update: (showAndFade: boolean) => void) => {
      const { current: scroller } = scrollRef;
      if (!scroller) return () => {};
      // The rail covers the scroller but isn't in it, so the wheel must be passed on.
      const onWheel = (event: WheelEvent) => {
        announceUse(scroller);
        const { scrollTop } = scroller;
        scroller.scrollTop += event.deltaY;
        if (scroller.scrollTop !== scrollTop) event.preventDefault(); // else the element around it scrolls, too
      };
      const onScroll = () => update(true);
      const sizes = new ResizeObserver(() => update(false));
      scroller.addEventListener('scroll', onScroll, { passive: true });
      sizes.observe(scroller);
      sizes.observe(track);
      track.addEventListener('wheel', onWheel, { passive: false });
      return () => {
        track.removeEventListener('wheel', onWheel);
        scroller.removeEventListener('scroll', onScroll);
        sizes.disconnect();
      };
    },
    [scrollRef],
  );
  return <Scrollbar scrolled={scrollRef} watch={watch} onDrag={() => announceUse(scrollRef.current)} {...look} />;
}

/** Something that scrolls like an element, in any unit. */
export type Scrolled = Pick<Element, 'scrollTop' | 'scrollHeight' | 'clientHeight'>;

interface ScrollbarProps extends ScrollbarLook {
  scrolled: RefObject<Scrolled | null>;
  /**
   * Calls `update` at each scroll and change of size, and once the page is laid out: measuring earlier would lay it out
   * twice. Passes on wheel events of the rail. Must be memoised.
   */
  watch(track: HTMLElement, update: (showAndFade: boolean) => void): () => void;
  /** Called before each step of a drag. */
  onDrag?(): void;
}

/** Like `FadingScrollbar`, for something that isn't an element, like a terminal. */
export function Scrollbar({
  scrolled,
  watch,
  onDrag,
  hideDelay = 300,
  fadeDuration = 0.5,
  thumbWidth = 6,
  inset = 1,
  interactive = false,
  railWidth = thumbWidth + 2 * inset,
}: ScrollbarProps) {
  const trackRef = useRef<HTMLDivElement>(null);
  const [isDragging, setIsDragging] = useState(false);
  const [isHovering, setIsHovering] = useState(false);
  const measure = (trackHeight: number) => measureThumb(scrolled.current, trackHeight);
  const { thumbStyle, visible } = useFadingScrollbarThumb({ trackRef, hideDelay, measure, watch });

  const startDrag = useScrollbarDrag((deltaY) => {
    onDrag?.();
    const { current: scroller } = scrolled;
    const trackHeight = trackRef.current?.clientHeight ?? 0;
    const travel = trackHeight - (measure(trackHeight)?.height ?? trackHeight);
    if (scroller && travel > 0)
      scroller.scrollTop += (deltaY / travel) * (scroller.scrollHeight - scroller.clientHeight);
  }, setIsDragging);

  return (
    <ScrollbarTrack
      {...{ trackRef, thumbWidth, inset, railWidth, fadeDuration, thumbStyle }}
      visible={visible || isDragging || isHovering}
      onThumbPointerDown={interactive ? startDrag : undefined}
      onHoverChange={setIsHovering}
    />
  );
}

export function measureThumb(scroller: Scrolled | null, trackHeight: number) {
  if (!scroller || trackHeight === 0) return null;
  const { scrollTop, scrollHeight, clientHeight } = scroller;
  const range = scrollHeight - clientHeight;
  if (range <= 0) return null;
  const height = Math.max((clientHeight / scrollHeight) * trackHeight, MIN_THUMB_HEIGHT);
  return { top: (scrollTop / range) * (trackHeight - height), height };
}

/** The thumb's place in the track, in pixels. */
interface ThumbGeometry {
  top: number;
  height: number;
}

const MIN_THUMB_HEIGHT = 20;
/** How far above or below the thumb the pointer still grabs it. */
const THUMB_HIT_PADDING = 8;
const NO_THUMB: ThumbGeometry = { top: 0, height: 0 };

interface ThumbSource extends Pick<ScrollbarProps, 'watch'> {
  trackRef: RefObject<HTMLElement | null>;
  /** The time from the last movement until the thumb disappears, in milliseconds. */
  hideDelay: number;
  /** Returns null where there is nothing to scroll. */
  measure(trackHeight: number): ThumbGeometry | null;
}

function useFadingScrollbarThumb({ trackRef, hideDelay, measure, watch }: ThumbSource) {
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
    const unwatch = trackRef.current && watch(trackRef.current, (showAndFade) => update(showAndFade));
    return () => {
      unwatch?.();
      clearTimeout(hiding.current);
    };
  }, [trackRef, watch]);
  return { thumbStyle, visible };
}

/** Returns the handler for a press on the thumb. The pointer may leave the thumb until it is released. */
function useScrollbarDrag(applyDelta: (deltaY: number) => void, onDraggingChange: (isDragging: boolean) => void) {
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

interface ScrollbarTrackProps extends Required<Omit<ScrollbarLook, 'hideDelay' | 'interactive'>> {
  trackRef: RefObject<HTMLDivElement | null>;
  thumbStyle: ThumbGeometry;
  visible: boolean;
  /** If given, the thumb can be dragged. */
  onThumbPointerDown?(event: PointerEvent<HTMLElement>): void;
  onHoverChange(isHovering: boolean): void;
}

/** Covers the right edge of the nearest positioned ancestor. */
function ScrollbarTrack({
  trackRef,
  thumbWidth,
  inset,
  railWidth,
  fadeDuration,
  thumbStyle: { top, height },
  visible,
  onThumbPointerDown,
  onHoverChange,
}: ScrollbarTrackProps) {
  return (
    <div
      ref={trackRef}
      aria-hidden="true"
      style={{ width: railWidth }}
      className="z-scrollbar pointer-events-none absolute inset-y-0 right-0"
    >
      {onThumbPointerDown && (
        <div
          // It covers nothing where there is no thumb, nor below the box: keys would then scroll what is around it.
          className={`absolute inset-0 overflow-clip ${height > 0 ? 'pointer-events-auto' : ''}`}
          onPointerEnter={() => onHoverChange(true)}
          onPointerLeave={() => onHoverChange(false)}
        >
          <div
            className="absolute inset-x-0"
            style={{ top: Math.max(0, top - THUMB_HIT_PADDING), height: height + 2 * THUMB_HIT_PADDING }}
            onPointerDown={onThumbPointerDown}
          />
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
