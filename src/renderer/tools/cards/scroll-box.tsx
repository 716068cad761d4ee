import { type ReactNode, type Ref, useImperativeHandle, useRef } from 'react';
import { FadingScrollbar } from '../../components/ui/scrolling/fading-scrollbar';
import { useScrollMask } from '../../components/ui/scrolling/use-scroll-mask';

interface ScrollBoxProps {
  ref?: Ref<HTMLDivElement>;
  /** With its greatest height. */
  className: string;
  children: ReactNode;
}

/** A part of a card that scrolls by itself. */
export function ScrollBox({ ref, className, children }: ScrollBoxProps) {
  const box = useRef<HTMLDivElement>(null);
  useImperativeHandle(ref, () => box.current as HTMLDivElement);
  useScrollMask(box);
  return (
    <div className="relative">
      <div ref={box} className={`scroll-mask-b overflow-y-auto [overflow-anchor:none] ${className}`}>
        {children}
      </div>
      <FadingScrollbar scrollRef={box} />
    </div>
  );
}
