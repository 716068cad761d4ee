import type { Terminal } from '@xterm/xterm';
import { useCallback, useMemo } from 'react';
import { Scrollbar, type ScrollbarLook, type Scrolled } from '../../components/ui/scrolling/fading-scrollbar';

/** Shows a terminal's scroll position while it scrolls. */
export function TerminalScrollbar({ term, ...look }: ScrollbarLook & { term: Terminal }) {
  const scrolled = useMemo(() => ({ current: inLines(term) }), [term]);
  const watch = useCallback(
    (track: HTMLElement, update: (showAndFade: boolean) => void) => {
      let frame = 0;
      // Updated once per frame: a burst of output scrolls thousands of times between two.
      const scrolls = term.onScroll(() => {
        frame ||= requestAnimationFrame(() => {
          frame = 0;
          update(true);
        });
      });
      // The scrollbar covers the terminal, so turns of the wheel are passed on.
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
  /** The position with fractions of a line, by which a slow drag moves the thumb. */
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
