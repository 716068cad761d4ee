import type { Terminal } from '@xterm/xterm';
import { useCallback, useRef, useState } from 'react';
import {
  MIN_THUMB_HEIGHT,
  ScrollbarTrack,
  useFadingScrollbarThumb,
  useScrollbarDrag,
} from '../../components/ui/scrolling/scrollbar-thumb';

interface TerminalScrollbarProps {
  term: Terminal;
  /** In milliseconds. */
  hideDelay?: number;
  /** In seconds. */
  fadeDuration?: number;
  thumbWidth?: number;
  inset?: number;
  /** Lets the thumb be dragged. */
  interactive?: boolean;
}

/** Shows where a terminal is scrolled to while it scrolls. */
export function TerminalScrollbar({
  term,
  hideDelay = 300,
  fadeDuration = 0.5,
  thumbWidth = 6,
  inset = 1,
  interactive = false,
}: TerminalScrollbarProps) {
  const trackRef = useRef<HTMLDivElement>(null);
  const [isDragging, setIsDragging] = useState(false);
  const [isHovering, setIsHovering] = useState(false);

  const subscribe = useCallback(
    (update: (showAndFade: boolean) => void) => {
      const { current: track } = trackRef;
      if (!track) return () => {};
      let frame = 0;
      // A burst of output scrolls thousands of times between two frames.
      const scrolls = term.onScroll(() => {
        frame ||= requestAnimationFrame(() => {
          frame = 0;
          update(true);
        });
      });
      // The rail lies over the terminal, not in it.
      const onWheel = (event: WheelEvent) => {
        const same = new WheelEvent(event.type, event);
        if (!term.element?.querySelector('.xterm-screen')?.dispatchEvent(same)) event.preventDefault();
      };
      const sizes = new ResizeObserver(() => update(false));
      sizes.observe(track);
      track.addEventListener('wheel', onWheel, { passive: false });
      return () => {
        cancelAnimationFrame(frame);
        scrolls.dispose();
        sizes.disconnect();
        track.removeEventListener('wheel', onWheel);
      };
    },
    [term],
  );
  const measure = (trackHeight: number) => {
    const { length, viewportY } = term.buffer.active;
    const range = length - term.rows;
    if (range <= 0 || trackHeight === 0) return null;
    const height = Math.max((term.rows / length) * trackHeight, MIN_THUMB_HEIGHT);
    return { top: Math.min(viewportY / range, 1) * (trackHeight - height), height };
  };
  const { thumbStyle, visible } = useFadingScrollbarThumb({ trackRef, hideDelay, measure, subscribe });

  const startDrag = useScrollbarDrag((deltaY) => {
    const { length, viewportY } = term.buffer.active;
    const trackHeight = trackRef.current?.clientHeight ?? 0;
    const travel = trackHeight - (measure(trackHeight)?.height ?? trackHeight);
    if (travel > 0) term.scrollToLine(Math.round(viewportY + (deltaY / travel) * (length - term.rows)));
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
