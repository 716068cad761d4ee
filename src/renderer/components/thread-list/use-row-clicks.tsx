import type { VThread } from '@vorn/gateway-api/thread';
import { type MouseEvent, useLayoutEffect, useRef, useState } from 'react';
import { useStore } from '../../store/app-store';
import { useContextMenu } from '../ui/menus/context-menu';
import { projectThreadRowMenu } from './project-thread-row-menu';

interface RowClicksOptions {
  /** Whether a click opens a thread while none is ticked. Otherwise it always ticks. */
  isArchive: boolean;
  onOpen: ((thread: VThread) => void) | undefined;
  /** What a row's button does. */
  archive(thread: VThread): void;
  toggleCheck(threadId: string, event: MouseEvent): void;
  /** Tells the keys where to go on. */
  setCurrentId(threadId: string): void;
}

/** Returns what clicks on a row, its box and its button do, and the menu that a right click has opened. */
export function useRowClicks({ isArchive, onOpen, archive, toggleCheck, setCurrentId }: RowClicksOptions) {
  const { contextMenu, showContextMenu, hideContextMenu } = useContextMenu();
  const [menuThreadId, setMenuThreadId] = useState<string | null>(null);
  const actions = {
    onArchive: archive,
    onToggleCheck(threadId: string, event: MouseEvent) {
      setCurrentId(threadId);
      toggleCheck(threadId, event);
    },
    onClick(thread: VThread, event: MouseEvent) {
      if (isArchive && useStore.getState().checkedThreadIds.size === 0) return onOpen?.(thread);
      event.stopPropagation();
      actions.onToggleCheck(thread.id, event);
    },
    onContextMenu(thread: VThread, event: MouseEvent) {
      if (!isArchive) return;
      setMenuThreadId(thread.id);
      showContextMenu(event, projectThreadRowMenu({ thread, archive }));
    },
  };
  const latest = useRef(actions);
  useLayoutEffect(() => {
    latest.current = actions;
  });
  return { actions: latest, contextMenu, hideContextMenu, menuThreadId: contextMenu && menuThreadId };
}
