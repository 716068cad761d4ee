import type { ReactNode } from 'react';
import { ScrollBox } from '../../tools/cards/scroll-box';

interface CardScrollRegionProps {
  /** Sets the greatest height, and the spacing. */
  className: string;
  children: ReactNode;
}

/** The part of a card that scrolls by itself. */
export const CardScrollRegion = ({ className, children }: CardScrollRegionProps) => (
  <ScrollBox tabIndex={-1} className={className}>
    {children}
  </ScrollBox>
);
