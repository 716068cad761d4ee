import { ChevronUp, X } from 'lucide-react';
import { useStore } from '../../store/app-store';
import { IconButton } from '../ui/controls/icon-button';
import { type ContextMenuItem, ContextMenuItems } from '../ui/menus/context-menu';
import { Dropdown } from '../ui/menus/dropdown';
import { useMenuClose } from '../ui/menus/menu-close';
import { type PrimaryAction, useSelectionActions } from './use-selection-actions';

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
