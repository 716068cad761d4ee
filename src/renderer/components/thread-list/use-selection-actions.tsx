import type { VThread } from '@vorn/gateway-api/thread';
import { type LucideIcon, Trash2 } from 'lucide-react';
import { useLayoutEffect, useState } from 'react';
import { useStore } from '../../store/app-store';
import { useVornStore } from '../../store/session/session-scope';
import type { ContextMenuItem } from '../ui/menus/context-menu';
import { DeleteThreadsConfirmModal } from './delete-threads-confirm-modal';
import { moveToProject } from './move-to-project';

export interface PrimaryAction {
  label: string;
  icon: LucideIcon;
  run(threadIds: readonly string[]): unknown;
}

/**
 * Returns the actions for the ticked threads of a page. `threads` are all threads of the page, even those that a search
 * hides. Threads that disappear from it are unticked.
 */
export function useSelectionActions(primary: PrimaryAction, threads: readonly VThread[]) {
  const checkedIds = useStore((state) => state.checkedThreadIds);
  const projects = useVornStore((state) => state.projects);
  const [idsToDelete, setIdsToDelete] = useState<readonly string[] | null>(null);
  const { setThreadsChecked, clearCheckedThreads, bulkDeleteThreads } = useStore.getState();
  useLayoutEffect(() => {
    if (checkedIds.size === 0) return;
    const there = new Set(threads.map(({ id }) => id));
    const gone = [...checkedIds].filter((id) => !there.has(id));
    if (gone.length > 0) setThreadsChecked(gone, false);
  }, [checkedIds, threads, setThreadsChecked]);
  if (idsToDelete?.some((id) => !checkedIds.has(id))) setIdsToDelete(null);

  const ids = [...checkedIds];
  const suffix = ids.length > 1 ? ` ${ids.length} threads` : '';
  const { label, icon: Icon, run } = primary;
  const actions: ContextMenuItem[] = [
    ...moveToProject(ids, projects),
    {
      label: `${label}${suffix}`,
      icon: <Icon size={15} />,
      onClick() {
        run(ids);
        clearCheckedThreads();
      },
    },
    { divider: true },
    { label: `Delete${suffix}`, icon: <Trash2 size={15} />, danger: true, onClick: () => setIdsToDelete(ids) },
  ];
  const confirmModal = idsToDelete && (
    <DeleteThreadsConfirmModal
      threadIds={idsToDelete}
      onConfirm={() => {
        setIdsToDelete(null);
        void bulkDeleteThreads(idsToDelete);
      }}
      onCancel={() => setIdsToDelete(null)}
    />
  );
  return { actions, confirmModal };
}
