import { type RowKey, rowIndexOfContent } from '@vorn/client-core/transcript/row-keys';
import { useEffect, useRef, useState } from 'react';
import { flushSync } from 'react-dom';

/** How many rows are painted at once. They fill a window. */
const INITIAL_PAINT_COUNT = 30;
const FIRST_STEP_ROWS = 8;
/** Each step paints at least this many rows. On a busy machine, steps would otherwise get ever smaller. */
const LEAST_STEP_ROWS = 4;
const MOST_STEP_ROWS = 15;
/** How long a step may take. The rest of the frame is for scrolling and typing. */
const STEP_MS = 10;
const IDLE_TIMEOUT_MS = 100;

interface Paint {
  /** The first row of the transcript when `anchor` was chosen. */
  first: RowKey;
  /** The first row that is painted, or null if all are. */
  anchor: RowKey | null;
}

/**
 * Paints a long transcript from its end upwards, in steps between which the window can react. Some rows cost much more
 * than others, so each step paints as many as its time allows. Returns the index of the first painted row.
 */
export function usePaintedRows(keys: readonly RowKey[]) {
  const [paint, setPaint] = useState<Paint | null>(null);
  const stepRows = useRef(FIRST_STEP_ROWS);
  const [first] = keys;
  if (first !== undefined && first !== paint?.first) {
    // Older rows that come in later are painted in steps, too.
    const index = paint ? rowIndexOfContent(keys, paint.anchor ?? paint.first) : keys.length - INITIAL_PAINT_COUNT;
    setPaint({ first, anchor: keys[index] && index > 0 ? keys[index] : null });
  }

  const anchor = paint?.anchor ?? null;
  const start = anchor === null ? 0 : Math.max(0, rowIndexOfContent(keys, anchor));
  useEffect(() => {
    if (start === 0) return;
    const idle = requestIdleCallback(
      () => {
        const count = stepRows.current;
        const begin = performance.now();
        flushSync(() => setPaint((current) => current && { ...current, anchor: keys[start - count] ?? null }));
        const possible = (count * STEP_MS) / (performance.now() - begin);
        stepRows.current = Math.max(LEAST_STEP_ROWS, Math.round(Math.min(possible, 2 * count, MOST_STEP_ROWS)));
      },
      { timeout: IDLE_TIMEOUT_MS },
    );
    return () => cancelIdleCallback(idle);
  }, [keys, start]);

  return start;
}
