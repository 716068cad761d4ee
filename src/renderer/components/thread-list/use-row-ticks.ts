import type { VThread } from '@vorn/gateway-api/thread';
import { useRef } from 'react';
import { useStore } from '../../store/app-store';

/** Returns functions that tick threads or remove their ticks: one thread, and all from one to another. */
export function useRowTicks(threads: readonly VThread[], isArchive: boolean) {
  /** The thread that was last toggled alone, and whether it was ticked then. */
  const anchor = useRef<{ id: string; checked: boolean }>(null);
  const { toggleCheckedThread, setThreadsChecked } = useStore.getState();
  return {
    /** With Shift, gives all threads from the last toggled one to this one the state of the former. */
    toggleCheck(threadId: string, { shiftKey }: { shiftKey: boolean }) {
      const { checkedThreadIds: checkedIds } = useStore.getState();
      const from = anchor.current;
      const range = isArchive && shiftKey && checkedIds.size > 0 && from && idsBetween(threads, from.id, threadId);
      if (range) return setThreadsChecked(range, from.checked);
      anchor.current = { id: threadId, checked: !checkedIds.has(threadId) };
      toggleCheckedThread(threadId);
    },
    checkRange: (from: string, to: string) => setThreadsChecked(idsBetween(threads, from, to) ?? [], true),
  };
}

/** Returns the ids from one thread to the other, both included, or null unless both are in the list. */
function idsBetween(threads: readonly VThread[], one: string, other: string): string[] | null {
  const places = [one, other].map((id) => threads.findIndex((thread) => thread.id === id)).sort((a, b) => a - b);
  const [first = -1, last = -1] = places;
  return first < 0 ? null : threads.slice(first, last + 1).map(({ id }) => id);
}
