import { Box, type LucideIcon } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { useOfferedIcons } from './project-icon';
import { Dropdown } from './ui/menus/dropdown';
import { useMenuClose } from './ui/menus/menu-close';
import { MenuSearch } from './ui/menus/menu-search';
import { FadingScrollbar } from './ui/scrolling/fading-scrollbar';
import { useFoundList } from './ui/scrolling/use-found-list';

interface IconChoice {
  /** Null stands for no icon. */
  value: string | null;
  onChange(icon: string | null): void;
}

interface IconPickerProps extends IconChoice {
  /** Draws the control that opens it. */
  trigger(props: { open: boolean; toggle(): void }): ReactNode;
  /** The edge of the trigger with which the menu is aligned. */
  align?: 'left' | 'right';
}

/** A menu that chooses a project's icon. */
export function IconPicker({ trigger, align = 'left', ...choice }: IconPickerProps) {
  return (
    <Dropdown
      align={align}
      menuWidth={240}
      trigger={({ ref, open, toggle }) => (
        // The control itself gets the focus back, not this element.
        <span ref={(around) => ref(around?.firstElementChild as HTMLElement | null)} className="contents">
          {trigger({ open, toggle })}
        </span>
      )}
    >
      <Icons {...choice} />
    </Dropdown>
  );
}

function Icons({ value, onChange }: IconChoice) {
  const close = useMenuClose();
  const offered = useOfferedIcons();
  const [query, setQuery] = useState('');
  const scroller = useFoundList(query);
  const wanted = query.toLowerCase().replace(/\s+/g, '-');
  const found = [...(offered ?? [])].filter(([id]) => id.includes(wanted));

  const cell = (id: string | null, Icon: LucideIcon) => (
    <button
      key={id}
      type="button"
      aria-label={id?.replaceAll('-', ' ') ?? 'No icon'}
      aria-pressed={id === value}
      onClick={() => {
        onChange(id);
        close?.();
      }}
      className={`h-button rounded-medium flex items-center justify-center focus-visible:-outline-offset-2 ${id === value ? 'bg-surface-active text-highlight' : 'text-muted hover:bg-surface-hover hover:text-highlight'}`}
    >
      <Icon size={14} />
    </button>
  );
  return (
    <>
      <MenuSearch value={query} onChange={setQuery} placeholder="Search icons..." />
      {wanted && offered && found.length === 0 ? (
        <p className="text-normal text-muted px-2 py-1.5 text-center">No icons found</p>
      ) : (
        <div className="relative">
          <div
            ref={scroller}
            data-hide-scrollbar=""
            className="scroll-mask-y grid max-h-50 grid-cols-8 overflow-y-auto"
          >
            {!wanted && cell(null, Box)}
            {found.map(([id, Icon]) => cell(id, Icon))}
          </div>
          <FadingScrollbar scrollRef={scroller} />
        </div>
      )}
    </>
  );
}
