import { type ComponentProps, useImperativeHandle, useRef } from 'react';
import { useNearViewport } from '../../components/ui/near-viewport';
import { FadingScrollbar } from '../../components/ui/scrolling/fading-scrollbar';

/**
 * A part of a card that scrolls by itself. Its greatest height stands in `className`. Tab stops at it only if there is
 * something to scroll.
 */
export function ScrollBox({ ref, className, children, ...events }: ComponentProps<'div'>) {
  const box = useRef<HTMLDivElement>(null);
  useImperativeHandle(ref, () => box.current as HTMLDivElement);
  const [watched, isNear] = useNearViewport();
  return (
    // The transcript must not anchor its scrolling to a text in this box. The box itself does anchor: parts of a long
    // text get their true height only as they come near.
    <div ref={watched} className="relative [overflow-anchor:none]">
      <div ref={box} className={`scroll-mask-b overflow-y-auto ${className}`} {...events}>
        {children}
      </div>
      {/* It measures the box, which out of view would make the browser lay out that part of the transcript. */}
      {isNear && <FadingScrollbar scrollRef={box} />}
    </div>
  );
}
