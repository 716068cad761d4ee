import { type ReactNode, useState } from 'react';
import { Undrawn } from '../../code/undrawn';

interface GrowingRowsProps {
  rows: readonly ReactNode[];
  /** About how high one is. */
  rowPx: number;
  /** How many are drawn at once. The first ones should fill the view. */
  step?: number;
  /** Lays out the rows that are drawn at once. */
  className?: string;
}

/** An answer may have thousands of rows: they are drawn where somebody scrolls. */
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

/** Rows are drawn before somebody who scrolls gets to them. */
const AHEAD_PX = 500;

interface DrawnWhenNearProps {
  /** In view from the beginning. */
  isFirst: boolean;
  /** About how high it will be. */
  height: number;
  className?: string | undefined;
  children: ReactNode;
}

export function DrawnWhenNear({ isFirst, height, className, children }: DrawnWhenNearProps) {
  const [isDrawn, setIsDrawn] = useState(isFirst);
  if (isDrawn) return <div className={className}>{children}</div>;
  // A card cuts off what it doesn't show, and with it what is only near. So the place that is watched begins above.
  return (
    <div style={{ height }} className="relative">
      <div className="pointer-events-none absolute inset-x-0 bottom-0">
        <Undrawn height={height + AHEAD_PX} onNear={() => setIsDrawn(true)} />
      </div>
    </div>
  );
}
