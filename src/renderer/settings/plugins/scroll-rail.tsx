/*
 * Lets a row of cards scroll sideways and shows a button at each side that has more to see.
 * Scrolling and changes of size lead to one measurement, which sets two flags; these decide on the
 * buttons and on whether the rail takes the focus. The buttons just scroll, and the scroll events
 * then update the flags.
 */
import { ChevronLeft, ChevronRight } from 'lucide-react';
import { type ReactNode, useLayoutEffect, useRef, useState } from 'react';
import { IconButton } from '../../components/ui/controls/icon-button';
import { prefersReducedMotion } from '../../components/ui/motion/reduced-motion';

/** Cards in a row that reaches the right edge of the dialog. The wheel, the arrow keys and two buttons scroll it. */
export function ScrollRail({ children }: { children: ReactNode }) {
  const rail = useRef<HTMLDivElement>(null);
  const row = useRef<HTMLDivElement>(null);
  const [hasLeft, setHasLeft] = useState(false);
  const [hasRight, setHasRight] = useState(false);
  // Runs before the browser paints, so the right button is there from the first frame.
  useLayoutEffect(() => {
    const element = rail.current;
    if (!element || !row.current) return;
    const measure = () => {
      const { scrollLeft, clientWidth, scrollWidth } = element;
      // Positions can be fractions of a pixel, so up to 1 px from an end counts as the end.
      setHasLeft(scrollLeft > 1);
      setHasRight(scrollLeft + clientWidth < scrollWidth - 1);
    };
    measure();
    element.addEventListener('scroll', measure, { passive: true });
    const sizes = new ResizeObserver(measure);
    sizes.observe(element);
    // The row is as wide as its cards. When they change, the rail keeps its size, so watching the
    // rail alone would miss it.
    sizes.observe(row.current);
    return () => {
      element.removeEventListener('scroll', measure);
      sizes.disconnect();
    };
  }, []);

  // Moves by 80% of the visible width, which keeps a part of the previous cards in view: 320 px
  // for a rail of 400. The browser stops at the ends.
  const scroll = (direction: 1 | -1) => {
    const { clientWidth = 0 } = rail.current ?? {};
    const behavior = prefersReducedMotion() ? 'instant' : 'smooth';
    rail.current?.scrollBy({ left: direction * clientWidth * 0.8, behavior });
  };
  return (
    <div className="group/rail scroll-frame rounded-card relative -mr-6">
      {/* biome-ignore lint/a11y/useSemanticElements: no form's fields */}
      <div
        ref={rail}
        role="group"
        aria-label="Examples"
        tabIndex={hasLeft || hasRight ? 0 : undefined} // lets arrow keys scroll it
        data-hide-scrollbar=""
        className="scroll-mask-x overflow-x-auto"
      >
        <div ref={row} className="flex w-max gap-3 pr-6">
          {children}
        </div>
      </div>
      {hasLeft && <EdgeButton icon={ChevronLeft} label="Scroll left" side="left-3" onClick={() => scroll(-1)} />}
      {hasRight && <EdgeButton icon={ChevronRight} label="Scroll right" side="right-3" onClick={() => scroll(1)} />}
    </div>
  );
}

interface EdgeButtonProps {
  icon: typeof ChevronLeft;
  label: string;
  side: string;
  /**
   * A mouse press leaves the focus where it was, so it is not lost when the button disappears at
   * the end of the rail.
   */
  onClick(): void;
}

/** A button that scrolls the rail, for the pointer alone. It disappears when the rail's end is reached. */
const EdgeButton = ({ icon, label, side, onClick }: EdgeButtonProps) => (
  <IconButton
    icon={icon}
    size="large"
    variant="emphasis"
    aria-label={label}
    tabIndex={-1}
    onMouseDown={(event) => event.preventDefault()}
    onClick={onClick}
    className={`absolute top-1/2 -translate-y-1/2 opacity-0 transition-opacity group-hover/rail:opacity-100 ${side}`}
  />
);
