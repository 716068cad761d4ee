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
  return Array.from({ length: Math.ceil(rows.length / step) }, (_, index) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: rows are only added at the end
    <Part key={index} isFirst={index === 0} rowPx={rowPx} className={className}>
      {rows.slice(index * step, (index + 1) * step)}
    </Part>
  ));
}

/** Rows are drawn before somebody who scrolls gets to them. */
const AHEAD_PX = 500;

interface PartProps extends Pick<GrowingRowsProps, 'rowPx' | 'className'> {
  isFirst: boolean;
  children: readonly ReactNode[];
}

function Part({ isFirst, rowPx, className, children }: PartProps) {
  const [isDrawn, setIsDrawn] = useState(isFirst);
  if (isDrawn) return <div className={className}>{children}</div>;
  // A card cuts off what it doesn't show, and with it what is only near. So the place that is watched begins above.
  const height = children.length * rowPx;
  return (
    <div style={{ height }} className="relative">
      <div className="pointer-events-none absolute inset-x-0 bottom-0">
        <Undrawn height={height + AHEAD_PX} onNear={() => setIsDrawn(true)} />
      </div>
    </div>
  );
}
