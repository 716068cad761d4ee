import { type MouseEvent, type ReactNode, useCallback, useLayoutEffect, useRef, useState } from 'react';
import { FloatingLayer } from '../floating-layer';
import { HoverStateContext, useHoverGroupState } from '../hover-details/hover-group';
import { HoverSubmenu } from './hover-submenu';
import { MenuCloseContextProvider } from './menu-close';
import { ContextMenuRow, MENU_SURFACE, MenuButton, MenuDivider, MenuScroller } from './menu-rows';
import { useDismissable } from './use-dismissable';

const MARGIN = 8;

interface PlainItem {
  label: ReactNode;
  icon?: ReactNode;
  onClick?(): void;
  disabled?: boolean;
  /** Whether the action is destructive. */
  danger?: boolean;
  hotkey?: string;
}

interface Item extends PlainItem {
  divider?: false;
  submenu?: PlainItem[];
  /** Draws the submenu. Gets the menu's close function. Replaces `submenu`. */
  submenuContent?(close: () => void): ReactNode;
  submenuWidth?: number;
}

interface Divider {
  divider: true;
}

export type ContextMenuItem = Item | Divider;

export const isDivider = (entry: ContextMenuItem): entry is Divider => entry.divider === true;

export interface ContextMenuState {
  x: number;
  y: number;
  items: ContextMenuItem[];
}

/** Returns where to open the menu. A button that was pressed by a key has no pointer, so its menu opens below it. */
function placeOf({ type, detail, clientX, clientY, currentTarget }: MouseEvent) {
  if (type !== 'click' || detail > 0) return { x: clientX, y: clientY };
  const { left, bottom } = currentTarget.getBoundingClientRect();
  return { x: left, y: bottom };
}

/** Holds the state of a context menu. The owner renders a `ContextMenu` while `contextMenu` isn't null. */
export function useContextMenu() {
  const [contextMenu, setContextMenu] = useState<ContextMenuState | null>(null);
  const showContextMenu = useCallback((event: MouseEvent, items: ContextMenuItem[]) => {
    event.preventDefault();
    event.stopPropagation(); // only the innermost owner shows its menu
    setContextMenu({ ...placeOf(event), items });
  }, []);
  const hideContextMenu = useCallback(() => setContextMenu(null), []);
  return { contextMenu, showContextMenu, hideContextMenu };
}

interface ContextMenuProps extends ContextMenuState {
  onClose(): void;
}

export function ContextMenu({ items, x, y, onClose }: ContextMenuProps) {
  const menu = useRef<HTMLDivElement>(null);
  const [corner, setCorner] = useState({ left: x, top: y });
  useLayoutEffect(() => {
    const { offsetWidth = 0, offsetHeight = 0 } = menu.current ?? {};
    setCorner({ left: keepInside(x, offsetWidth, innerWidth), top: keepInside(y, offsetHeight, innerHeight) });
  }, [x, y]);
  useDismissable(menu, onClose);

  return (
    <FloatingLayer
      ref={menu}
      focusBorrower={menu}
      role="region"
      aria-label="Menu"
      style={corner}
      className={`z-popover fixed flex max-h-[calc(100vh-16px)] max-w-64 min-w-35 flex-col ${MENU_SURFACE}`}
    >
      <MenuCloseContextProvider value={onClose}>
        <MenuScroller>
          <ContextMenuItems items={items} onClose={onClose} />
        </MenuScroller>
      </MenuCloseContextProvider>
    </FloatingLayer>
  );
}

const keepInside = (start: number, size: number, room: number) =>
  start + size > room ? Math.max(MARGIN, room - size - MARGIN) : start;

/** The rows of a context menu. Menus that open elsewhere use them, too. */
export function ContextMenuItems({ items, onClose }: { items: ContextMenuItem[]; onClose(): void }) {
  // biome-ignore-start lint/suspicious/noArrayIndexKey: an entry is known by its place alone
  return items.map((item, index) => {
    if (isDivider(item)) return <MenuDivider key={index} />;
    if (item.submenu || item.submenuContent) return <SubmenuRow key={index} item={item} onClose={onClose} />;
    const { onClick, icon, label, danger, disabled, hotkey } = item;
    const choose = () => {
      onClick?.();
      onClose();
    };
    return <ContextMenuRow key={index} {...{ icon, label, danger, disabled, hotkey }} onClick={choose} />;
  });
  // biome-ignore-end lint/suspicious/noArrayIndexKey: an entry is known by its place alone
}

export function SubmenuRow({ item, onClose }: { item: Item; onClose(): void }) {
  const { hoverState, ...hoverArea } = useHoverGroupState();
  const [isOpen, setIsOpen] = useState(false);
  const { icon, label, submenu, submenuContent, submenuWidth } = item;
  if (!submenu && !submenuContent) return null;
  return (
    <HoverSubmenu
      open={isOpen}
      onOpenChange={setIsOpen}
      width={submenuWidth}
      trigger={<MenuButton icon={icon} label={label} submenuOpen={isOpen} />}
      popover={
        <div {...hoverArea} className="contents">
          <HoverStateContext value={hoverState}>
            {submenuContent?.(onClose) ?? <ContextMenuItems items={submenu ?? []} onClose={onClose} />}
          </HoverStateContext>
        </div>
      }
    />
  );
}
