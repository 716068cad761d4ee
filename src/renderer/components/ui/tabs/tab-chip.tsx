import { X } from 'lucide-react';
import type { CSSProperties, PointerEvent, ReactNode } from 'react';
import { isTap } from '../clicks/taps';

interface TabChipProps {
  id: string;
  title: string;
  leading?: ReactNode;
  /** Says in words what `leading` shows. */
  description?: string;
  /** The number of the tab, from 1, and how many tabs there are. Some of them may be hidden. */
  place: readonly [number, number];
  isSelected: boolean;
  /** Whether the Tab key stops at this tab. It stops at only one tab of a list. */
  isTabStop: boolean;
  width: number;
  dragStyle?: CSSProperties;
  dragging?: boolean;
  onPointerDown?(event: PointerEvent): void;
  onSelect(id: string): void;
  onClose?(id: string): void;
}

/** For a `tablist` that begins at a dividing line, which would look darker together with the border of the first tab. */
export const FIRST_TAB_AT_LINE = '*:first:border-l-transparent';

/** Returns the classes with which a `tablist` fades out at an end beyond which it has more tabs than it shows. */
export const moreTabsFade = (startIndex: number, endIndex: number, count: number) =>
  `${startIndex > 0 ? '*:first:not-has-aria-selected:mask-l-from-[calc(100%-20px)]' : ''} ${endIndex < count ? '*:last:not-has-aria-selected:mask-r-from-[calc(100%-20px)]' : ''}`;

/** In a narrower tab, the title gets more of the room: a countdown must not lose its last digit. */
const ROOMY_PX = 96;

/** A tab in a `tablist`. The selected one has the colour of the surface below, which its owner sets as `--tab-surface`. */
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
  const isRoomy = width >= ROOMY_PX;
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
        className={`text-normal duration-hover flex size-full items-center text-left -outline-offset-2 transition-colors ${isRoomy ? 'gap-2 px-2.5' : 'gap-1 px-1.5'} ${isSelected ? 'text-highlight' : 'text-muted group-hover:text-highlight'}`}
      >
        {leading && <span className="flex w-3 shrink-0 justify-center">{leading}</span>}
        <span className={`faded-line flex-1 ${isRoomy ? '-mr-2' : '-mr-1 [--fade:2px]'}`}>{title}</span>
      </button>
      {!isSelected && !dragging && (
        <span className="border-line-faint pointer-events-none absolute inset-x-0 bottom-0 border-b" />
      )}
      {onClose && !dragging && (
        <span className="pointer-events-none absolute top-0 right-0 bottom-px hidden w-1/3 min-w-10 justify-end border-y-2 border-r-2 border-transparent bg-linear-to-r from-transparent to-(--chip) to-[16px] bg-clip-padding group-hover:flex">
          <button
            type="button"
            aria-hidden="true" // the Delete key does the same, and a `tablist` may contain only tabs
            tabIndex={-1}
            onClick={(click) => (isTap(click) && !isSelected ? onSelect(id) : onClose(id))}
            style={{ width: Math.min(24, width / 3) }} // in a narrow tab, the middle must still select it
            className="text-highlight pointer-events-auto -my-0.5 -mr-0.5 flex items-center pl-0.5"
          >
            <X size={12} />
          </button>
        </span>
      )}
    </div>
  );
}
