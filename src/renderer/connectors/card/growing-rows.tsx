import { type ReactNode, useState } from 'react';
import { Undrawn } from '../../code/undrawn';

interface GrowingRowsProps {
  rows: readonly ReactNode[];
  /** About how high one is. */
  rowPx: number;
  /** How many are drawn at once. The first ones should fill the view. */
  step?: number;
}

/** Whoever has gone far beyond the first rows need not wait as often. */
const MOST_STEPS = 3;

/** An answer may have thousands of rows: they are drawn as far as somebody scrolls. */
export function GrowingRows({ rows, rowPx, step = 20 }: GrowingRowsProps) {
  const [count, setCount] = useState(step);
  return (
    <>
      {rows.slice(0, count)}
      {count < rows.length && (
        // Each step has a new one, which is asked anew whether it is near.
        <Undrawn
          key={`undrawn-${count}`}
          height={(rows.length - count) * rowPx}
          className="w-full"
          onNear={() => setCount(count + Math.min(count, MOST_STEPS * step))}
        />
      )}
    </>
  );
}
