import { type RowKey, rowIndexOfContent } from '@vorn/client-core/transcript/row-keys';
import { startTransition, useEffect, useState } from 'react';

/** What fills a window. */
const INITIAL_PAINT_COUNT = 30;
const PAINT_BATCH_SIZE = 30;
const IDLE_TIMEOUT_MS = 100;

interface Paint {
  /** The first of all rows when `anchor` was chosen. */
  first: RowKey;
  /** The first row that is painted; null for all. */
  anchor: RowKey | null;
}

/** Paints a long transcript from its end upwards, in steps between which the window can react. */
export function usePaintedRows(keys: readonly RowKey[]) {
  const [paint, setPaint] = useState<Paint | null>(null);
  const [first] = keys;
  if (first !== undefined && first !== paint?.first) {
    // Older rows have come in, and are painted in steps, too.
    const index = paint ? rowIndexOfContent(keys, paint.anchor ?? paint.first) : keys.length - INITIAL_PAINT_COUNT;
    setPaint({ first, anchor: keys[index] && index > 0 ? keys[index] : null });
  }

  const anchor = paint?.anchor ?? null;
  const start = anchor === null ? 0 : Math.max(0, rowIndexOfContent(keys, anchor));
  useEffect(() => {
    if (start === 0) return;
    const next = keys[start - PAINT_BATCH_SIZE] ?? null;
    const idle = requestIdleCallback(
      () => startTransition(() => setPaint((current) => current && { ...current, anchor: next })),
      { timeout: IDLE_TIMEOUT_MS },
    );
    return () => cancelIdleCallback(idle);
  }, [keys, start]);

  return {
    painted: start === 0 ? keys : keys.slice(start),
    isPending: start > 0,
    paintAll: () => setPaint((current) => current && { ...current, anchor: null }),
  };
}
