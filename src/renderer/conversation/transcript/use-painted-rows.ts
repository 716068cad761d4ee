import { type RowKey, rowIndexOfContent } from '@vorn/client-core/transcript/row-keys';
import { useEffect, useState } from 'react';
import { drawInTurn } from '../../components/ui/draw-in-turn';

/** How many rows are painted at once. They fill a window. */
const INITIAL_PAINT_COUNT = 30;
const STEP_ROWS = 6;

interface Paint {
  /** The first row of the transcript when `anchor` was chosen. */
  first: RowKey;
  /** The first row that is painted, or null if all are. */
  anchor: RowKey | null;
}

/** Paints a long transcript from its end upwards, in steps. Returns the index of the first painted row. */
export function usePaintedRows(keys: readonly RowKey[]) {
  const [paint, setPaint] = useState<Paint | null>(null);
  const [first] = keys;
  if (first !== undefined && first !== paint?.first) {
    // Older rows that come in later are painted in steps, too. A transcript may also begin anew.
    const known = paint ? rowIndexOfContent(keys, paint.anchor ?? paint.first) : -1;
    const index = known < 0 ? keys.length - INITIAL_PAINT_COUNT : known;
    setPaint({ first, anchor: keys[index] && index > 0 ? keys[index] : null });
  }

  const anchor = paint?.anchor ?? null;
  const start = anchor === null ? 0 : Math.max(0, rowIndexOfContent(keys, anchor));
  useEffect(() => {
    if (start === 0) return;
    return drawInTurn(() => setPaint((current) => current && { ...current, anchor: keys[start - STEP_ROWS] ?? null }));
  }, [keys, start]);

  return start;
}
