import { type ComponentProps, useImperativeHandle, useRef } from 'react';
import { FadingScrollbar } from '../../components/ui/scrolling/fading-scrollbar';
import { useScrollMask } from '../../components/ui/scrolling/use-scroll-mask';

/** A part of a card that scrolls by itself. Its class has its greatest height. Keys reach it while something scrolls. */
export function ScrollBox({ ref, className, children, ...events }: ComponentProps<'div'>) {
  const box = useRef<HTMLDivElement>(null);
  useImperativeHandle(ref, () => box.current as HTMLDivElement);
  useScrollMask(box);
  return (
    <div className="relative">
      <div ref={box} className={`scroll-mask-b overflow-y-auto [overflow-anchor:none] ${className}`} {...events}>
        {children}
      </div>
      <FadingScrollbar scrollRef={box} />
    </div>
  );
}
