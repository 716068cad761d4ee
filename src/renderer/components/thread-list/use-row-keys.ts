import type { VThread } from '@vorn/gateway-api/thread';
import { type FocusEvent, type KeyboardEvent, useState } from 'react';

const PAGE_ROWS = 10;

interface RowKeysOptions {
  /** The threads in the order of their rows. */
  threads: readonly VThread[];
  onEnter(thread: VThread): void;
  onToggleCheck(threadId: string, event: KeyboardEvent): void;
  /** Called when the user goes from one thread to another while holding Shift. */
  onExtend(from: string, to: string): void;
}

/** Makes a list one stop of the Tab key. The list keeps the focus, and the arrow keys go from row to row. */
export function useRowKeys({ threads, onEnter, onToggleCheck, onExtend }: RowKeysOptions) {
  const [isFocused, setIsFocused] = useState(false);
  const [last, setLast] = useState<{ id: string; index: number } | null>(null);
  const setCurrentId = (id: string) => setLast({ id, index: threads.findIndex((thread) => thread.id === id) });

  /** The index of the current row. If its thread is gone, the one that has taken its place is current. */
  const found = last && isFocused ? threads.findIndex(({ id }) => id === last.id) : -1;
  const index = found >= 0 ? found : Math.min(last?.index ?? 0, threads.length - 1);
  const current = isFocused ? threads[index] : undefined;

  const onKeyDown = (event: KeyboardEvent) => {
    const { key, ctrlKey, altKey, metaKey, shiftKey } = event;
    if (!current || event.target !== event.currentTarget || altKey || metaKey) return;
    const end = threads.length - 1;
    const way = new Map([
      ['Home', 0],
      ['End', end],
      ...(ctrlKey
        ? []
        : ([
            ['ArrowDown', index + 1],
            ['ArrowUp', index - 1],
            ['PageDown', index + PAGE_ROWS],
            ['PageUp', index - PAGE_ROWS],
          ] as const)),
    ]).get(key);
    if (way !== undefined) {
      const next = threads[Math.max(0, Math.min(way, end))] ?? current;
      if (shiftKey) onExtend(current.id, next.id);
      setCurrentId(next.id);
    } else if (key === 'Enter' && !ctrlKey) onEnter(current);
    else if (key === ' ' && !ctrlKey) onToggleCheck(current.id, event);
    else return;
    event.preventDefault();
  };
  return {
    currentId: current?.id ?? null,
    setCurrentId,
    onKeyDown,
    onFocus: ({ target, currentTarget }: FocusEvent) => setIsFocused(target === currentTarget),
    onBlur: () => setIsFocused(false),
  };
}
