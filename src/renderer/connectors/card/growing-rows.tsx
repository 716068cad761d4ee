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

interface PartProps extends Pick<GrowingRowsProps, 'rowPx' | 'className'> {
  isFirst: boolean;
  children: readonly ReactNode[];
}

function Part({ isFirst, rowPx, className, children }: PartProps) {
  const [isDrawn, setIsDrawn] = useState(isFirst);
  if (isDrawn) return <div className={className}>{children}</div>;
  return <Undrawn height={children.length * rowPx} onNear={() => setIsDrawn(true)} />;
}
