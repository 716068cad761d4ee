import { autoUpdate, offset, shift, size, useFloating } from '@floating-ui/react';
import { type ReactNode, type RefObject, useLayoutEffect, useRef, useState } from 'react';
import { FloatingLayer } from '../../components/ui/floating-layer';
import { MenuCloseContextProvider } from '../../components/ui/menus/menu-close';
import { MenuOverlay } from '../../components/ui/menus/menu-overlay';
import { MENU_SURFACE } from '../../components/ui/menus/menu-rows';
import { useWindowKeys } from '../../keys/use-window-keys';
import { sideWithRoom } from './side-with-room';

interface PathMenuProps {
  bar: RefObject<HTMLElement | null>;
  /** The text field. It keeps the focus, and gets all keys. */
  input: RefObject<HTMLElement | null>;
  close(): void;
  children(side: 'below' | 'above'): ReactNode;
}

/**
 * The menu under a path's text field, with the entries that the path may go on with. It stays where typing began, while
 * the field moves along with the path.
 */
export function PathMenu({ bar, input, close, children }: PathMenuProps) {
  const panel = useRef<HTMLDivElement>(null);
  /** Covers the window, except for the bar. */
  const overlay = useRef<HTMLDivElement>(null);
  const [place, setPlace] = useState<{ side: 'below' | 'above'; indent: number } | null>(null);
  const { refs, floatingStyles } = useFloating({
    strategy: 'fixed',
    placement: place?.side === 'above' ? 'top-start' : 'bottom-start',
    middleware: [
      offset({ mainAxis: 4, alignmentAxis: place?.indent ?? 0 }),
      shift({ padding: 8 }),
      size({
        apply({ rects: { reference } }) {
          const { x, y, width, height } = reference;
          const window = `M0 0H${innerWidth}V${innerHeight}H0Z`;
          if (overlay.current) {
            overlay.current.style.clipPath = `path(evenodd, "${window}M${x} ${y}h${width}v${height}h${-width}Z")`;
          }
        },
      }),
    ],
    whileElementsMounted: autoUpdate,
  });
  useLayoutEffect(() => {
    if (!bar.current || !input.current) return;
    const indent = input.current.getBoundingClientRect().left - bar.current.getBoundingClientRect().left;
    setPlace({ side: sideWithRoom(bar.current), indent });
    refs.setReference(bar.current);
    refs.setFloating(panel.current);
  }, [refs, bar, input]);

  // Nothing below the open menu gets keys. The field handles Escape itself.
  useWindowKeys('menu', () => false, { contains: (element) => element === input.current });
  return (
    <>
      <MenuOverlay ref={overlay} close={close} onMouseDown={(event) => event.preventDefault()} />
      <FloatingLayer
        ref={panel}
        role="region"
        aria-label="Menu"
        style={floatingStyles}
        onMouseDown={(event) => event.preventDefault()}
        className={`z-popover flex w-75 max-w-[calc(100vw-16px)] flex-col ${MENU_SURFACE}`}
      >
        <MenuCloseContextProvider value={close}>{place && children(place.side)}</MenuCloseContextProvider>
      </FloatingLayer>
    </>
  );
}
