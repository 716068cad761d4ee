import { type LucideIcon, Trash2 } from 'lucide-react';
import { useState } from 'react';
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

/** Returns the actions for the ticked threads of a page. */
export function useSelectionActions(primary: PrimaryAction) {
  const checkedIds = useStore((state) => state.checkedThreadIds);
  const projects = useVornStore((state) => state.projects);
  const [idsToDelete, setIdsToDelete] = useState<readonly string[] | null>(null);
  const { clearCheckedThreads, bulkDeleteThreads } = useStore.getState();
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
