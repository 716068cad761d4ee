import { type FocusEvent, type KeyboardEvent, useState } from 'react';
import { flushSync } from 'react-dom';

interface TabKeysOptions {
  /** All tabs, even those for which there is no space. */
  ids: readonly string[];
  selectedId: string | null;
  /** Absent for tabs that can't be closed. */
  onClose?(id: string): void;
}

/**
 * The keys of a list of tabs: arrows, Home and End move from tab to tab, Delete closes one. A tab is selected only by
 * Enter or Space, since what it shows may take a while to load.
 */
export function useTabKeys({ ids, selectedId, onClose }: TabKeysOptions) {
  const [reachedId, setReachedId] = useState<string | null>(null);
  /** The tab that the keys have reached. It must be visible, and the Tab key stops at it. */
  const currentId = reachedId !== null && ids.includes(reachedId) ? reachedId : selectedId;

  const onKeyDown = (event: KeyboardEvent<HTMLElement>) => {
    if (event.ctrlKey || event.metaKey || event.altKey || event.shiftKey || currentId === null) return;
    const index = ids.indexOf(currentId);
    const isClosing = event.key === 'Delete' && onClose !== undefined;
    const next = isClosing ? (ids[index + 1] ?? ids[index - 1]) : reachedFrom(index, event.key, ids);
    if (next === undefined && !isClosing) return;
    event.preventDefault();
    const list = event.currentTarget;
    flushSync(() => {
      if (isClosing) onClose(currentId);
      setReachedId(next ?? null);
    });
    list.querySelector<HTMLElement>('[role=tab][tabindex="0"]')?.focus();
  };
  const onBlur = ({ currentTarget, relatedTarget }: FocusEvent) => {
    if (!currentTarget.contains(relatedTarget)) setReachedId(null);
  };
  return { currentId, tabListKeys: { onKeyDown, onBlur, onClick: () => setReachedId(null) } };
}

function reachedFrom(index: number, key: string, ids: readonly string[]): string | undefined {
  if (key === 'ArrowLeft') return ids.at(index - 1);
  if (key === 'ArrowRight') return ids[(index + 1) % ids.length];
  if (key === 'Home') return ids[0];
  return key === 'End' ? ids.at(-1) : undefined;
}
