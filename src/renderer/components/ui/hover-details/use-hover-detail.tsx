/*
 * Opens a detail card beside a hovered row and closes it again shortly after the pointer has left.
 * One timer per row serves both the wait before opening and the one before closing, so starting
 * either first cancels the other. The rows share `activeClose`, through which a card that opens
 * hides the one before it, and optionally a hover group, which lets neighbours skip the wait.
 * `DetailCard` measures itself and the row, and `placeDetail` turns those sizes into a position.
 */
import {
  createContext,
  type ReactNode,
  type RefObject,
  useCallback,
  useContext,
  useEffect,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import { FloatingLayer } from '../floating-layer';
import { useHoverState } from './hover-group';

const CLOSE_DELAY_MS = 120;
const MARGIN = 8;
const GAP = 8;

type Side = 'left' | 'right';

/** The side on which details open if both have room. */
export const DetailSideContext = createContext<Side>('right');

/** Hides the open detail. A window shows only one. */
let activeClose: (() => void) | null = null;

interface DetailPosition {
  top: number;
  left: number;
  side: Side;
}

/**
 * Shows a card beside a row once the pointer has rested on the row. The row gets `anchorRef` and the handlers, and
 * renders `popup` within itself, so that the card and the gap before it count as part of the row.
 */
export function useHoverDetail(
  content: ReactNode,
  minWidth?: number,
  maxWidth = 300,
  delay = 1000,
  suppressed = false,
) {
  const group = useHoverState();
  const preferred = useContext(DetailSideContext);
  const [hovered, setHovered] = useState(false);
  const [shown, setShown] = useState(false);
  // The intersection type lets the same ref be attached to a button or to a div.
  const anchorRef = useRef<HTMLButtonElement & HTMLDivElement>(null);
  /** Shows the card after a rest of the pointer, or hides it after the pointer has left. */
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);

  // It must keep its identity between renders, because `activeClose` is compared with it to tell
  // whose card is open.
  const hide = useCallback(() => {
    clearTimeout(timer.current);
    setShown(false);
    if (activeClose === hide) activeClose = null;
  }, []);
  useEffect(() => hide, [hide]);
  // Also drops a pending timer, so a card that was suppressed doesn't appear by itself once
  // `suppressed` is lifted.
  useLayoutEffect(() => {
    if (suppressed) hide();
  }, [suppressed, hide]);

  const reveal = () => {
    if (activeClose !== hide) activeClose?.();
    activeClose = hide;
    setShown(true);
  };

  const onMouseEnter = () => {
    clearTimeout(timer.current);
    setHovered(true);
    if (!content || suppressed) return;
    // Coming back within the closing delay finds the card still shown. The timer is already
    // cleared, so it simply stays.
    if (shown || group?.hasHoveredLongEnough) return reveal();
    timer.current = setTimeout(() => {
      group?.setHasHoveredLongEnough(true);
      reveal();
    }, delay);
  };

  const onMouseLeave = () => {
    clearTimeout(timer.current);
    setHovered(false);
    timer.current = setTimeout(hide, CLOSE_DELAY_MS);
  };

  const popup = shown && content && !suppressed && (
    <DetailCard anchor={anchorRef} preferred={preferred} minWidth={minWidth} maxWidth={maxWidth}>
      {content}
    </DetailCard>
  );
  return { anchorRef, hovered, onMouseEnter, onMouseLeave, popup: popup || null };
}

interface DetailCardProps {
  anchor: RefObject<HTMLElement | null>;
  preferred: Side;
  minWidth: number | undefined;
  maxWidth: number;
  children: ReactNode;
}

function DetailCard({ anchor, preferred, minWidth, maxWidth, children }: DetailCardProps) {
  const card = useRef<HTMLElement>(null);
  // The card is first rendered in the corner, just to be measured. The layout effect moves it
  // before the browser paints.
  const [{ top, left, bridge }, setPosition] = useState({ top: 0, left: 0, bridge: { left: 0, height: 30 } });
  useLayoutEffect(() => {
    if (!anchor.current || !card.current) return;
    const row = anchor.current.getBoundingClientRect();
    const { side, ...corner } = placeDetail(row, card.current.getBoundingClientRect(), preferred);
    // The bridge is an unseen strip that fills the gap. For a row ending at 300 it spans 300 to
    // 308, where the card begins.
    setPosition({ ...corner, bridge: { left: side === 'right' ? row.right : row.left - GAP, height: row.height } });
  }, [anchor, preferred]);

  return (
    <FloatingLayer>
      <div style={{ top, width: GAP, ...bridge }} className="z-popover-overlay fixed" />
      <section
        ref={card}
        aria-label="Details"
        style={{ top, left, minWidth, maxWidth }}
        className="z-popover rounded-menu border-line bg-popover-bg text-normal text-primary shadow-popover fixed border p-3 wrap-break-word"
      >
        {children}
      </section>
    </FloatingLayer>
  );
}

export function placeDetail(
  anchor: Pick<DOMRect, 'top' | 'left' | 'right'>,
  card: Pick<DOMRect, 'width' | 'height'>,
  preferred: Side,
  { innerWidth, innerHeight } = window,
): DetailPosition {
  const fits = {
    right: anchor.right + GAP + card.width <= innerWidth - MARGIN,
    left: anchor.left - GAP - card.width >= MARGIN,
  };
  const other = preferred === 'left' ? 'right' : 'left';
  // If neither side has room, the card goes left, where the margin stops it at 8 px and it may
  // cover the row.
  const side = fits[preferred] ? preferred : fits[other] ? other : 'left';
  // This is negative for a card taller than the window, which then starts at the top margin and
  // runs out below.
  const lowest = innerHeight - card.height - MARGIN;
  return {
    side,
    top: anchor.top > lowest ? Math.max(MARGIN, lowest) : anchor.top,
    left: side === 'right' ? anchor.right + GAP : Math.max(MARGIN, anchor.left - GAP - card.width),
  };
}
