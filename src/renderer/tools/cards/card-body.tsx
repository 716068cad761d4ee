import { type ReactNode, useLayoutEffect, useRef, useState } from 'react';
import { prefersReducedMotion } from '../../components/ui/motion/reduced-motion';
import { useNearViewport } from '../../components/ui/near-viewport';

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
export function CardBody({ isOpen, className, children }: CardBodyProps) {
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
