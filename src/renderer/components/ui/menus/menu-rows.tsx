import { Check, ChevronRight } from 'lucide-react';
import type { MouseEvent, ReactNode } from 'react';
import { ariaKeyshortcuts } from '../../../keys/aria-keyshortcuts';
import { KeyChip } from '../controls/key-chip';
import { useMenuClose } from './menu-close';

/** The look of every menu. The corners of its rows fit into its own. */
export const MENU_SURFACE = 'rounded-menu border border-line bg-popover-bg p-1 shadow-popover';

/** The rows of a menu. In a window that is too low for all of them, they scroll. */
export const MenuScroller = ({ children }: { children: ReactNode }) => (
  <div className="scroll-mask-y flex min-h-0 scroll-py-7 flex-col overflow-y-auto">{children}</div>
);

interface MenuButtonProps {
  icon?: ReactNode;
  label: ReactNode;
  danger?: boolean;
  disabled?: boolean;
  /** Whether the row looks hovered, because the arrow keys have reached it in a searchable list. */
  highlighted?: boolean;
  /** Whether hovering has no effect, because such a list is being used with the keys. */
  hoverSuppressed?: boolean;
  /** Whether the row has a check mark. If false, its space stays empty. */
  isSelected?: boolean;
  /** For a row that switches something: whether that is on. The label must show it, too. */
  isOn?: boolean;
  /** Shown at the end of the row, unless a check mark is there. */
  hotkey?: string;
  /** For a row that opens a submenu: whether that is open. */
  submenuOpen?: boolean;
  onClick?(event: MouseEvent<HTMLButtonElement>): void;
}

/** The basis of all rows in menus. */
export function MenuButton({
  icon,
  label,
  danger,
  disabled,
  highlighted,
  hoverSuppressed,
  isSelected,
  isOn,
  hotkey,
  submenuOpen,
  onClick,
}: MenuButtonProps) {
  const isLit = highlighted || submenuOpen;
  const colour = disabled ? 'text-dim opacity-50' : danger ? 'text-error-ink' : 'text-primary';
  const lit = danger ? 'bg-error/10 text-error-ink' : 'bg-surface-active text-highlight';
  const hover = danger ? 'hover:bg-error/10' : 'hover:bg-surface-active hover:text-highlight';
  return (
    <button
      type="button"
      disabled={disabled}
      aria-current={isSelected || undefined}
      aria-pressed={isOn}
      aria-haspopup={submenuOpen === undefined ? undefined : 'menu'}
      aria-expanded={submenuOpen}
      aria-keyshortcuts={ariaKeyshortcuts(hotkey)}
      onClick={onClick}
      className={`group h-button rounded-medium text-normal flex w-full shrink-0 items-center gap-2 px-2 text-left focus-visible:-outline-offset-2 ${isLit ? lit : colour} ${disabled || hoverSuppressed ? '' : hover}`}
    >
      {icon && (
        <span
          className={`flex w-[18px] shrink-0 justify-center ${danger || isLit ? '' : 'text-dim group-enabled:group-hover:text-highlight'}`}
        >
          {icon}
        </span>
      )}
      <span className="-ml-1.5 min-w-0 flex-1 truncate pl-1.5">{label}</span>
      {isSelected !== undefined && !hotkey && (
        <span className="w-3.5 shrink-0">{isSelected && <Check size={14} />}</span>
      )}
      {hotkey && (
        <span aria-hidden="true" className="grid shrink-0 place-items-center *:[grid-area:1/1]">
          <span className={`inline-flex ${isSelected ? 'invisible' : ''}`}>
            <KeyChip>{hotkey}</KeyChip>
          </span>
          {isSelected && <Check size={14} />}
        </span>
      )}
      {submenuOpen !== undefined && <ChevronRight size={12} className="shrink-0" />}
    </button>
  );
}

interface MenuRowProps extends Omit<MenuButtonProps, 'onClick'> {
  closeOnSelect?: boolean;
  onClick?(): void;
}

/** A row for the `children` of a `Dropdown`. */
export function MenuRow({ closeOnSelect = true, onClick, ...look }: MenuRowProps) {
  const close = useMenuClose();
  return (
    <MenuButton
      {...look}
      onClick={(event) => {
        event.stopPropagation();
        if (closeOnSelect) close?.();
        onClick?.();
      }}
    />
  );
}

interface ContextMenuRowProps extends Pick<MenuButtonProps, 'icon' | 'label' | 'danger' | 'disabled' | 'hotkey'> {
  onClick?(): void;
}

/** The row that `ContextMenuItems` draws for an item. */
export const ContextMenuRow = (row: ContextMenuRowProps) => <MenuButton {...row} />;

/** A title for the rows below it. */
export const MenuHeader = ({ children }: { children: ReactNode }) => (
  <div className="text-faint text-small px-2 pt-1.5 pb-1">{children}</div>
);

export const MenuDivider = () => <div className="bg-surface-active mx-2 my-1.5 h-px shrink-0" />;
