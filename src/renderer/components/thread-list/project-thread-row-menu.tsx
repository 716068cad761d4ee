import type { VThread } from '@vorn/gateway-api/thread';
import { Archive } from 'lucide-react';
import { useStore } from '../../store/app-store';
import type { ContextMenuItem } from '../ui/menus/context-menu';
import { moveToProject } from './move-to-project';

interface ProjectThreadRowMenuOptions {
  thread: VThread;
  /** What the row's button does. */
  archive(thread: VThread): void;
}

/** Returns the items of a row's context menu. They are for all ticked threads if the row's own is one of them. */
export function projectThreadRowMenu({ thread, archive }: ProjectThreadRowMenuOptions): ContextMenuItem[] {
  const { checkedThreadIds: checkedIds, bulkArchiveThreads } = useStore.getState();
  const threadIds = checkedIds.has(thread.id) ? [...checkedIds] : [thread.id];
  const isOne = threadIds.length === 1;
  return [
    ...moveToProject(threadIds),
    {
      label: isOne ? 'Archive' : `Archive ${threadIds.length} threads`,
      icon: <Archive size={15} />,
      onClick: () => (isOne ? archive(thread) : void bulkArchiveThreads(threadIds)),
    },
  ];
}
