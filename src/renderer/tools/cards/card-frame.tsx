import { type ReactNode, useLayoutEffect, useRef, useState } from 'react';
import { AnimatedChevron } from '../../components/ui/motion/animated-chevron';
import { announceCollapsibleToggle } from '../../components/ui/motion/collapsible-toggle';
import { prefersReducedMotion } from '../../components/ui/motion/reduced-motion';
import { useNearViewport } from '../../components/ui/near-viewport';
import { inOneLine, keepPlaces } from '../../components/ui/revealed-text';
import { RowIconSlot } from '../rows/tool-line';

interface CardFrameProps {
  icon: ReactNode;
  /** It is cut to fit into one line. */
  title: string;
  /** Follows the title, and is never cut. */
  suffix?: ReactNode;
  isError: boolean;
  /**
   * Whether the card begins closed. If this changes to true, as when the turn ends, the card closes unless its user has
   * opened it.
   */
  collapsed: boolean;
  hasBody?: boolean;
  className?: string;
  /** Drawn only while the card is open. */
  children: ReactNode;
}

/** A header that opens and closes what lies under it. */
export function CardFrame({
  icon,
  title,
  suffix,
  isError,
  collapsed,
  hasBody = true,
  className = '',
  children,
}: CardFrameProps) {
  /** What the user chose last; null before the first click. */
  const [override, setOverride] = useState<boolean | null>(null);
  const isOpen = hasBody && (override ?? !collapsed);
  const line = isError
    ? 'border-error/40 has-[>button:enabled:hover]:border-error/70'
    : 'border-line has-[>button:enabled:hover]:border-line-strong';
  return (
    <div
      className={`rounded-card duration-hover relative overflow-clip border transition-[border-color,opacity] **:outline-none ${line} ${className} after:border-accent after:pointer-events-none after:absolute after:inset-0 after:z-1 after:hidden after:rounded-[11px] after:border-2 has-[:focus-visible:not([tabindex='-1'],[data-clicked])]:after:block`}
    >
      <button
        type="button"
        disabled={!hasBody}
        aria-expanded={hasBody ? isOpen : undefined}
        onClick={({ currentTarget }) => {
          announceCollapsibleToggle(currentTarget);
          setOverride(!isOpen);
        }}
        className={`group/header h-card-header flex w-full items-center gap-2 px-3 text-left ${isError ? 'bg-error/5' : ''}`}
      >
        <RowIconSlot className={LIT}>{icon}</RowIconSlot>
        <CommandText text={title} />
        {suffix}
        {hasBody && <AnimatedChevron open={isOpen} size={14} className={`text-dim ml-auto ${LIT}`} />}
      </button>
      <CardBody
        isOpen={isOpen}
        className={`bg-popover-bg border-t ${isError ? 'border-error/40' : 'border-line-faint'}`}
      >
        {children}
      </CardBody>
    </div>
  );
}

const LIT = 'group-enabled/header:group-hover/header:text-highlight';

/** A line has room for fewer characters. A command can be as long as a book. */
const SHOWN_CHARS = 500;

/** Shows a command on one line, also if it has several. */
const CommandText = ({ text }: { text: string }) => (
  <span className={`text-small text-muted ${LIT} min-w-0 truncate font-mono`}>
    {keepPlaces(inOneLine(text, SHOWN_CHARS))}
  </span>
);

const MIN_DURATION_S = 0.18;
const MAX_DURATION_S = 0.42;
const S_PER_PX = 0.0006;

/** Returns how many seconds a card takes to change its height by this many pixels. */
export function travelDuration(deltaPx: number): number {
  if (prefersReducedMotion()) return 0;
  return Math.min(Math.max(Math.abs(deltaPx) * S_PER_PX, MIN_DURATION_S), MAX_DURATION_S);
}

interface CardBodyProps {
  isOpen: boolean;
  className: string;
  /** Mounted only while the body is open or closing. */
  children: ReactNode;
}

/** What lies under a card's header. */
function CardBody({ isOpen, className, children }: CardBodyProps) {
  const [isMounted, setIsMounted] = useState(isOpen);
  if (isOpen && !isMounted) setIsMounted(true);
  const body = useRef<HTMLDivElement>(null);
  const wasOpen = useRef(isOpen);
  const movement = useRef<Animation>(null);
  const [watched, isNear] = useNearViewport();
  const isSeen = useRef(false);
  useLayoutEffect(() => {
    isSeen.current = isNear;
  }, [isNear]);

  useLayoutEffect(() => {
    const element = body.current;
    if (!element || isOpen === wasOpen.current) return;
    wasOpen.current = isOpen;
    // Most cards that close when their turn ends are out of view. They close without a movement, since measuring each
    // of them would lay out the page each time.
    if (!isOpen && !isSeen.current) return setIsMounted(false);
    const from = isOpen && !movement.current ? 0 : element.offsetHeight;
    movement.current?.cancel();
    const distance = isOpen ? element.offsetHeight - from : from;
    // The height "auto" follows content that grows while the body opens.
    const animation = element.animate([{ height: `${from}px` }, { height: isOpen ? 'auto' : '0px' }], {
      duration: travelDuration(distance) * 1000,
      easing: isOpen ? 'cubic-bezier(0.22, 0.61, 0.36, 1)' : 'cubic-bezier(0.65, 0.05, 0.36, 1)',
      fill: isOpen ? 'none' : 'forwards',
    });
    movement.current = animation;
    animation.onfinish = () => {
      movement.current = null;
      if (!isOpen) setIsMounted(false);
    };
  }, [isOpen]);

  if (!isMounted) return null;
  return (
    <div ref={body} inert={!isOpen} className="overflow-clip [interpolate-size:allow-keywords]">
      <div ref={watched} className={`relative ${className}`}>
        {children}
      </div>
    </div>
  );
}
