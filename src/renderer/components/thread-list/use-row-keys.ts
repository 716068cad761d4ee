import type { VThread } from '@vorn/gateway-api/thread';
import { type FocusEvent, type KeyboardEvent, useState } from 'react';

const PAGE_ROWS = 10;

interface RowKeysOptions {
  /** As they stand below one another. */
  threads: readonly VThread[];
  onEnter(thread: VThread): void;
  onToggleCheck(threadId: string, event: KeyboardEvent): void;
  /** Shift has been held on the way from one thread to another. */
  onExtend(from: string, to: string): void;
}

/** A list is one stop of the Tab key. It keeps the focus, and the arrow keys go from row to row. */
export function useRowKeys({ threads, onEnter, onToggleCheck, onExtend }: RowKeysOptions) {
  const [isFocused, setIsFocused] = useState(false);
  const [last, setLast] = useState<{ id: string; index: number } | null>(null);
  const setCurrentId = (id: string) => setLast({ id, index: threads.findIndex((thread) => thread.id === id) });

  /** Where the last one has gone, what has come up in its place. */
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
