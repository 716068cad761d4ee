import { type RefObject, useCallback, useRef, useState } from 'react';
import { MIN_THUMB_HEIGHT, ScrollbarTrack, useFadingScrollbarThumb, useScrollbarDrag } from './scrollbar-thumb';

interface FadingScrollbarProps {
  /** Lies beside the scrollbar, in one positioned container. */
  scrollRef: RefObject<HTMLElement | null>;
  /** In milliseconds. */
  hideDelay?: number;
  /** In seconds. */
  fadeDuration?: number;
  thumbWidth?: number;
  inset?: number;
  /** Lets the thumb be dragged. */
  interactive?: boolean;
}

/** Shows where an element is scrolled to while it scrolls. */
export function FadingScrollbar({
  scrollRef,
  hideDelay = 300,
  fadeDuration = 0.5,
  thumbWidth = 6,
  inset = 1,
  interactive = false,
}: FadingScrollbarProps) {
  const trackRef = useRef<HTMLDivElement>(null);
  const [isDragging, setIsDragging] = useState(false);
  const [isHovering, setIsHovering] = useState(false);

  const subscribe = useCallback(
    (update: (showAndFade: boolean) => void) => {
      const { current: scroller } = scrollRef;
      const { current: track } = trackRef;
      if (!scroller || !track) return () => {};
      // The rail lies over the scroller, not in it.
      const onWheel = (event: WheelEvent) => {
        const { scrollTop } = scroller;
        scroller.scrollTop += event.deltaY;
        if (scroller.scrollTop !== scrollTop) event.preventDefault(); // what is around it would scroll too
      };
      const onScroll = () => update(true);
      const sizes = new ResizeObserver(() => update(false));
      scroller.addEventListener('scroll', onScroll, { passive: true });
      const observeContent = () => {
        for (const child of scroller.children) sizes.observe(child);
      };
      const content = new MutationObserver(observeContent);
      sizes.observe(scroller);
      sizes.observe(track);
      observeContent();
      content.observe(scroller, { childList: true });
      track.addEventListener('wheel', onWheel, { passive: false });
      return () => {
        track.removeEventListener('wheel', onWheel);
        scroller.removeEventListener('scroll', onScroll);
        sizes.disconnect();
        content.disconnect();
      };
    },
    [scrollRef],
  );
  const measure = (trackHeight: number) => measureThumb(scrollRef.current, trackHeight);
  const { thumbStyle, visible } = useFadingScrollbarThumb({ trackRef, hideDelay, measure, subscribe });

  const startDrag = useScrollbarDrag((deltaY) => {
    const { current: scroller } = scrollRef;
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

export function measureThumb(
  scroller: Pick<Element, 'scrollTop' | 'scrollHeight' | 'clientHeight'> | null,
  trackHeight: number,
) {
  if (!scroller || trackHeight === 0) return null;
  const { scrollTop, scrollHeight, clientHeight } = scroller;
  const range = scrollHeight - clientHeight;
  if (range <= 0) return null;
  const height = Math.max((clientHeight / scrollHeight) * trackHeight, MIN_THUMB_HEIGHT);
  return { top: (scrollTop / range) * (trackHeight - height), height };
}
