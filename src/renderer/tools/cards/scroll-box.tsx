import { type ComponentProps, type RefObject, useImperativeHandle, useRef } from 'react';
import { useNearViewport } from '../../components/ui/near-viewport';
import { FadingScrollbar } from '../../components/ui/scrolling/fading-scrollbar';
import { useScrollMask } from '../../components/ui/scrolling/use-scroll-mask';

/** A part of a card that scrolls by itself. Its class has its greatest height. Keys reach it while something scrolls. */
export function ScrollBox({ ref, className, children, ...events }: ComponentProps<'div'>) {
  const box = useRef<HTMLDivElement>(null);
  useImperativeHandle(ref, () => box.current as HTMLDivElement);
  const [watched, isNear] = useNearViewport();
  return (
    // The transcript must not hold on to a text that scrolls within it. The box itself does: parts of a long text get their
    // true height only as they come near.
    <div ref={watched} className="relative [overflow-anchor:none]">
      <div ref={box} className={`scroll-mask-b overflow-y-auto ${className}`} {...events}>
        {children}
      </div>
      {isNear && <ScrolledPlace box={box} />}
    </div>
  );
}

/** Where the box is scrolled to. It measures the box, which would lay out parts of the transcript that are out of view. */
function ScrolledPlace({ box }: { box: RefObject<HTMLElement | null> }) {
  useScrollMask(box);
  return <FadingScrollbar scrollRef={box} />;
}
