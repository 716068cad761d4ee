import type { ReactNode } from 'react';
import { linkProps, type ReferenceTarget } from './open-reference';

/** A list of cited things. What its rows show depends on its own width. */
export const ReferenceCard = ({ children }: { children: ReactNode }) => (
  <div className="rounded-card border-line-faint divide-line-faint bg-surface-raised text-normal @container w-full divide-y overflow-hidden border">
    {children}
  </div>
);

interface ReferenceRowProps {
  target: ReferenceTarget | null;
  className: string;
  children: ReactNode;
}

export const ReferenceRow = ({ target, className, children }: ReferenceRowProps) => (
  <div
    {...linkProps(target)}
    className={`px-3 -outline-offset-2 ${target ? 'hover:bg-surface-hover duration-hover cursor-pointer transition-colors' : ''} ${className}`}
  >
    {children}
  </div>
);
