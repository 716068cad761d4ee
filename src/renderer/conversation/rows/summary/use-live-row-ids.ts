/*
 * Decides for each tool call when a row of its own appears and goes. An effect compares each new
 * list of calls with the watched entries, which live in a ref, and sets timers for them. Only the
 * set of ids is state, so a render follows when a row comes or goes, not when a timer is set.
 */
import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import { isToolRunning } from '@vorn/client-core/feed/tool-call-state';
import { useEffect, useRef, useState } from 'react';
import { LOADING_APPEAR_DELAY_MS, LOADING_MIN_HOLD_MS } from '../../../components/ui/motion/loading';

interface Watched {
  /** When the call was first seen running. */
  since: number;
  timer?: ReturnType<typeof setTimeout>;
  isEnding?: boolean;
}

/**
 * Returns the calls that have a row of their own because they run. The row comes after a moment, so that quick calls
 * never flicker, and then stays long enough to be read.
 */
export function useLiveRowIds(calls: readonly ToolCallInfo[]): ReadonlySet<string> {
  const [liveIds, setLiveIds] = useState<ReadonlySet<string>>(new Set());
  const watched = useRef(new Map<string, Watched>());

  useEffect(() => {
    const change = (id: string, isLive: boolean) =>
      setLiveIds((ids) => {
        if (ids.has(id) === isLive) return ids;
        const next = new Set(ids);
        if (isLive) next.add(id);
        else next.delete(id);
        return next;
      });
    const forget = (id: string) => {
      watched.current.delete(id);
      change(id, false);
    };
    for (const call of calls) {
      const { toolUseId: id } = call;
      const known = watched.current.get(id);
      if (isToolRunning(call)) {
        // The timer already set covers this call. Starting over with each new list would put the
        // row off again and again.
        if (known && !known.isEnding) continue;
        clearTimeout(known?.timer);
        const since = known?.since ?? performance.now();
        const wait = Math.max(0, LOADING_APPEAR_DELAY_MS - (performance.now() - since));
        watched.current.set(id, { since, timer: setTimeout(() => change(id, true), wait) });
      } else if (known && !known.isEnding) {
        clearTimeout(known.timer);
        // How long the row has been due. Were the delay 200 and the hold 500, a call that ends
        // after 350 was seen for 150 and stays 350 more.
        const seen = performance.now() - known.since - LOADING_APPEAR_DELAY_MS;
        if (seen < 0 || seen >= LOADING_MIN_HOLD_MS) forget(id);
        else
          watched.current.set(id, {
            since: known.since,
            isEnding: true,
            timer: setTimeout(() => forget(id), LOADING_MIN_HOLD_MS - seen),
          });
      }
    }
  }, [calls]);

  // Stands apart from the effect above, whose cleanup would stop the timers at each change of
  // `calls`.
  useEffect(
    () => () => {
      for (const { timer } of watched.current.values()) clearTimeout(timer);
      watched.current.clear();
    },
    [],
  );
  return liveIds;
}
