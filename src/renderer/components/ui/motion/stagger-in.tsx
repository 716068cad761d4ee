import { type ReactNode, useEffectEvent, useLayoutEffect, useRef } from 'react';
import { prefersReducedMotion } from './reduced-motion';

interface StaggerInProps {
  /** The index among the elements that appear together. Later ones appear with a longer delay. */
  index: number;
  /** Whether the element appears without an animation. */
  skip?: boolean;
  children: ReactNode;
}

/** Lets its children fade in and rise once, when mounted. */
export function StaggerIn({ index, skip = false, children }: StaggerInProps) {
  const block = useRef<HTMLDivElement>(null);
  const enter = useEffectEvent(() => {
    if (skip || prefersReducedMotion()) return;
    return block.current?.animate([{ opacity: 0, transform: 'translateY(6px)' }, {}], {
      duration: 250,
      delay: index * 80,
      easing: 'cubic-bezier(0.22, 0.61, 0.36, 1)',
      fill: 'backwards',
    });
  });
  useLayoutEffect(() => {
    const entrance = enter();
    return () => entrance?.cancel();
  }, []);
  return <div ref={block}>{children}</div>;
}
