import { type ReactNode, useState } from 'react';
import { Undrawn } from '../../code/undrawn';

interface GrowingRowsProps {
  rows: readonly ReactNode[];
  /** About how high one row is. */
  rowPx: number;
  /** How many rows are drawn at once. The first step should fill the view. */
  step?: number;
  /** The class of the element around each step's rows. */
  className?: string;
}

/** Rows that are drawn in steps, as somebody scrolls to them. An answer may have thousands. */
export function GrowingRows({ rows, rowPx, step = 20, className }: GrowingRowsProps) {
  return Array.from({ length: Math.ceil(rows.length / step) }, (_, index) => {
    const part = rows.slice(index * step, (index + 1) * step);
    return (
      // biome-ignore lint/suspicious/noArrayIndexKey: rows are only added at the end
      <DrawnWhenNear key={index} isFirst={index === 0} height={part.length * rowPx} className={className}>
        {part}
      </DrawnWhenNear>
    );
  });
}

/** How far below the view rows are drawn already. */
const AHEAD_PX = 500;

interface DrawnWhenNearProps {
  /** Whether it is in view from the beginning. */
  isFirst: boolean;
  /** About how high the content will be. */
  height: number;
  className?: string | undefined;
  children: ReactNode;
}

export function DrawnWhenNear({ isFirst, height, className, children }: DrawnWhenNearProps) {
  const [isDrawn, setIsDrawn] = useState(isFirst);
  if (isDrawn) return <div className={className}>{children}</div>;
  // The card clips what it doesn't show, so the observer would never see that the rows are near. The watched element
  // therefore begins above them, where the view still is.
  return (
    <div style={{ height }} className="relative">
      <div className="pointer-events-none absolute inset-x-0 bottom-0">
        <Undrawn height={height + AHEAD_PX} onNear={() => setIsDrawn(true)} />
      </div>
    </div>
  );
}
