import { type RefObject, useCallback, useRef, useState } from 'react';
import { MIN_THUMB_HEIGHT, ScrollbarTrack, useFadingScrollbarThumb, useScrollbarDrag } from './scrollbar-thumb';

/** Raised at an element that is about to be scrolled by its thumb, or by the wheel over its rail. */
export const SCROLLBAR_USE_EVENT = 'vorn:scrollbar-use';
const announceUse = (scroller: Element | null) => scroller?.dispatchEvent(new Event(SCROLLBAR_USE_EVENT));

export interface ScrollbarLook {
  /** In milliseconds. */
  hideDelay?: number;
  /** In seconds. */
  fadeDuration?: number;
  thumbWidth?: number;
  inset?: number;
  /** Lets the thumb be dragged. */
  interactive?: boolean;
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
  /** Calls `update` at each scroll and change of size, and passes on wheel events of the rail. Must be memoised. */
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
}: ScrollbarProps) {
  const trackRef = useRef<HTMLDivElement>(null);
  const [isDragging, setIsDragging] = useState(false);
  const [isHovering, setIsHovering] = useState(false);
  const subscribe = useCallback(
    (update: (showAndFade: boolean) => void) => (trackRef.current ? watch(trackRef.current, update) : () => {}),
    [watch],
  );
  const measure = (trackHeight: number) => measureThumb(scrolled.current, trackHeight);
  const { thumbStyle, visible } = useFadingScrollbarThumb({ trackRef, hideDelay, measure, subscribe });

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
      {...{ trackRef, thumbWidth, inset, fadeDuration, thumbStyle }}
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
