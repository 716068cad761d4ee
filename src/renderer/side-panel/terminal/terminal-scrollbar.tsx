import type { Terminal } from '@xterm/xterm';
import { useCallback, useMemo } from 'react';
import { Scrollbar, type ScrollbarLook, type Scrolled } from '../../components/ui/scrolling/fading-scrollbar';

/** Shows where a terminal is scrolled to while it scrolls. */
export function TerminalScrollbar({ term, ...look }: ScrollbarLook & { term: Terminal }) {
  const scrolled = useMemo(() => ({ current: inLines(term) }), [term]);
  const watch = useCallback(
    (track: HTMLElement, update: (showAndFade: boolean) => void) => {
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
        const goesOn = term.element?.querySelector('.xterm-screen')?.dispatchEvent(new WheelEvent(event.type, event));
        if (!goesOn) event.preventDefault();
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
  return <Scrollbar scrolled={scrolled} watch={watch} {...look} />;
}

function inLines(term: Terminal): Scrolled {
  /** Who drags the thumb slowly moves it by parts of a line. */
  let exact = 0;
  return {
    get scrollTop() {
      const { viewportY } = term.buffer.active;
      return Math.round(exact) === viewportY ? exact : viewportY;
    },
    set scrollTop(line) {
      exact = line;
      term.scrollToLine(Math.round(line));
    },
    get scrollHeight() {
      return term.buffer.active.length;
    },
    get clientHeight() {
      return term.rows;
    },
  };
}
