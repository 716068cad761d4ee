import { ChevronUp, type LucideIcon, Trash2, X } from 'lucide-react';
import { useState } from 'react';
import { useStore } from '../../store/app-store';
import { useVornStore } from '../../store/session/session-scope';
import { IconButton } from '../ui/controls/icon-button';
import { type ContextMenuItem, ContextMenuItems } from '../ui/menus/context-menu';
import { Dropdown } from '../ui/menus/dropdown';
import { useMenuClose } from '../ui/menus/menu-close';
import { DeleteThreadsConfirmModal } from './delete-threads-confirm-modal';
import { moveToProject } from './move-to-project';

interface PrimaryAction {
  label: string;
  icon: LucideIcon;
  run(threadIds: readonly string[]): unknown;
}

/** The bar for the ticked threads of a page. */
export function ThreadSelection(primary: PrimaryAction) {
  const count = useStore((state) => state.checkedThreadIds.size);
  const { actions, confirmModal } = useSelectionActions(primary);
  return (
    <>
      <SelectionActionBar count={count} actions={actions} onClear={useStore.getState().clearCheckedThreads} />
      {confirmModal}
    </>
  );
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
    ...moveToProject(ids, { projects }),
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

interface SelectionActionBarProps {
  /** The number of ticked threads. With 0, there is no bar. */
  count: number;
  actions: ContextMenuItem[];
  onClear(): void;
}

/** Floats above the lower end of the page, which is its nearest positioned ancestor. */
export function SelectionActionBar({ count, actions, onClear }: SelectionActionBarProps) {
  if (count === 0) return null;
  return (
    <div className="below-toasts pointer-events-none absolute inset-x-0 bottom-5 flex justify-center">
      <div
        role="toolbar"
        aria-label="Selection actions"
        className="border-line bg-popover-bg shadow-popover text-normal h-band ease-pill-in pointer-events-auto flex shrink-0 items-center gap-1 rounded-full border pr-1.5 pl-4 whitespace-nowrap transition-[opacity,translate] duration-200 motion-reduce:transition-opacity starting:translate-y-3 starting:opacity-0"
      >
        <span role="status" className="text-highlight pr-2 tabular-nums">
          {count} selected
        </span>
        <Dropdown
          variant="ghost"
          triggerLabel="Actions"
          triggerClassName="font-medium"
          trailing={<ChevronUp size={12} className="text-dim" />}
          placement="above"
          align="center"
          menuWidth="auto"
          menuClassName="-translate-y-2.5" // clear of the bar, which is higher than the button
        >
          <ActionsMenu actions={actions} />
        </Dropdown>
        <IconButton icon={X} aria-label="Clear selection" onClick={onClear} />
      </div>
    </div>
  );
}

function ActionsMenu({ actions }: { actions: ContextMenuItem[] }) {
  const close = useMenuClose();
  return <ContextMenuItems items={actions} onClose={() => close?.()} />;
}
