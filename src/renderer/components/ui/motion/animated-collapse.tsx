import { type ReactNode, useEffectEvent, useLayoutEffect, useRef, useState } from 'react';

const OPEN_TRANSITION = 'duration-fold-open ease-fold-open';
const CLOSE_TRANSITION = 'duration-fold-close ease-fold-close';

interface AnimatedCollapseProps {
  open: boolean;
  /** Mounted only while the fold is open or closing. */
  children: ReactNode;
  onCollapseComplete?(): void;
}

export function AnimatedCollapse({ open, children, onCollapseComplete }: AnimatedCollapseProps) {
  const [isMounted, setIsMounted] = useState(open);
  /** Whether the fold has just been mounted. It is then closed at first, so that its opening is animated. */
  const [isOpening, setIsOpening] = useState(false);
  if (open && !isMounted) {
    setIsMounted(true);
    setIsOpening(true);
  }

  const fold = useRef<HTMLDivElement>(null);
  const onClosed = useEffectEvent(() => {
    setIsMounted(false);
    onCollapseComplete?.();
  });
  useLayoutEffect(() => {
    if (!fold.current) return;
    const movements = fold.current.getAnimations(); // the animations that begin with this change, if any
    if (open) return setIsOpening(false);
    let isReopened = false;
    // There are no animations with reduced motion, nor before the first frame. The fold is then closed at once.
    void Promise.allSettled(movements.map(({ finished }) => finished)).then(() => isReopened || onClosed());
    return () => {
      isReopened = true;
    };
  }, [open]);

  if (!isMounted) return null;
  return (
    <div
      ref={fold}
      className={`grid grid-cols-1 transition-[grid-template-rows,opacity] motion-reduce:transition-none ${open ? `grid-rows-[1fr] ${OPEN_TRANSITION}` : `grid-rows-[0fr] opacity-0 ${CLOSE_TRANSITION}`} ${isOpening ? 'starting:grid-rows-[0fr] starting:opacity-0' : ''}`}
    >
      <div className="min-h-0 overflow-hidden">{children}</div>
    </div>
  );
}
