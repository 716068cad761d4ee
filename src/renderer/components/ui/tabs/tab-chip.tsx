import { X } from 'lucide-react';
import type { CSSProperties, PointerEvent, ReactNode } from 'react';

interface TabChipProps {
  id: string;
  title: string;
  leading?: ReactNode;
  /** What `leading` says, in words. */
  description?: string;
  /** Its place in the list, the first being 1, and how many tabs there are: not all of them need show. */
  place: readonly [number, number];
  isSelected: boolean;
  /** The Tab key stops at one tab of a list. */
  isTabStop: boolean;
  width: number;
  dragStyle?: CSSProperties;
  dragging?: boolean;
  onPointerDown?(event: PointerEvent): void;
  onSelect(id: string): void;
  onClose?(id: string): void;
}

/** For a `tablist` that begins at the line of what lies beside it: two such lines, one over the other, are darker. */
export const FIRST_TAB_AT_LINE = '*:first:border-l-transparent';

/** A tab in a `tablist`. The selected one takes the colour of what lies below, which its owner names `--tab-surface`. */
export function TabChip({
  id,
  title,
  leading,
  description,
  place: [position, count],
  isSelected,
  isTabStop,
  width,
  dragStyle,
  dragging = false,
  onPointerDown,
  onSelect,
  onClose,
}: TabChipProps) {
  const surface = dragging
    ? 'border-transparent shadow-popover [--chip:var(--color-surface-raised)]'
    : isSelected
      ? 'border-line-faint [--chip:var(--tab-surface)]'
      : 'border-transparent [--chip:var(--color-surface-chrome)]';
  return (
    <div
      style={{ width, ...dragStyle }}
      className={`group relative h-full shrink-0 border-x bg-(--chip) bg-clip-padding ${surface}`}
    >
      <button
        type="button"
        role="tab"
        aria-selected={isSelected}
        aria-posinset={position}
        aria-setsize={count}
        aria-description={description}
        title={title}
        tabIndex={isTabStop ? 0 : -1}
        onPointerDown={onPointerDown}
        onClick={() => onSelect(id)}
        className={`text-normal duration-hover flex size-full items-center gap-2 px-2.5 text-left -outline-offset-2 transition-colors ${isSelected ? 'text-highlight' : 'text-muted group-hover:text-highlight'}`}
      >
        {leading && <span className="flex w-3 shrink-0 justify-center">{leading}</span>}
        {/* It fades within the padding, so that a title that fits is whole. */}
        <span className="-mr-2 min-w-0 flex-1 overflow-hidden mask-r-from-[calc(100%-12px)] whitespace-nowrap">
          {title}
        </span>
      </button>
      {!isSelected && !dragging && (
        <span className="border-line-faint pointer-events-none absolute inset-x-0 bottom-0 border-b" />
      )}
      {onClose && !dragging && (
        <span className="pointer-events-none absolute top-0 right-0 bottom-px hidden w-1/3 min-w-10 justify-end bg-linear-to-r from-transparent to-(--chip) to-[16px] group-hover:flex">
          <button
            type="button"
            aria-hidden="true" // keys have Delete for it, and a list of tabs may hold nothing else
            tabIndex={-1}
            onMouseDown={(event) => event.preventDefault()} // it would take the focus with it
            onClick={() => onClose(id)}
            style={{ width: Math.min(24, width / 3) }} // who aims at the middle of a narrow tab wants to see it
            className="text-highlight pointer-events-auto flex items-center pl-0.5"
          >
            <X size={12} />
          </button>
        </span>
      )}
    </div>
  );
}
