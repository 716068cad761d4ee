import type { ComponentProps, ReactNode } from 'react';
import { useHoverDetail } from '../hover-details/use-hover-detail';
import { MenuButton } from './menu-rows';

interface RichRowProps extends Omit<ComponentProps<typeof MenuButton>, 'danger'> {
  /** Drawn in small type after the label. */
  labelSuffix?: ReactNode;
  /** Whether a label that is too long fades out, instead of ending in dots. */
  labelFade?: boolean;
  /** Drawn over the end of the row. Takes its own clicks. */
  meta?: ReactNode | ((isHovered: boolean) => ReactNode);
  /** Whether something that was opened from `meta` is still open. */
  metaOpen?: boolean;
  dim?: boolean;
  /** A card that opens beside the row once the pointer has rested on it. */
  detailContent?: ReactNode;
  detailMinWidth?: number;
  detailMaxWidth?: number;
  hoverDelay?: number;
  detailSuppressed?: boolean;
}

/** A row of a menu that shows more than a label. Its owner must close the menu. */
export function RichRow({
  label,
  labelSuffix,
  labelFade = false,
  meta,
  metaOpen = false,
  dim = false,
  detailContent,
  detailMinWidth,
  detailMaxWidth,
  hoverDelay,
  detailSuppressed = false,
  ...row
}: RichRowProps) {
  const { isSelected, highlighted = false, hoverSuppressed = false } = row;
  const { anchorRef, hovered, onMouseEnter, onMouseLeave, popup } = useHoverDetail(
    detailContent,
    detailMinWidth,
    detailMaxWidth,
    hoverDelay,
    detailSuppressed || hoverSuppressed,
  );
  const isLit = highlighted || metaOpen || (hovered && !hoverSuppressed);
  const colour = isLit || row.disabled ? '' : isSelected ? 'text-highlight' : dim ? 'text-dim' : '';
  return (
    <div
      ref={anchorRef}
      role="none"
      data-rich-row=""
      onMouseEnter={onMouseEnter}
      onMouseLeave={onMouseLeave}
      className="relative"
    >
      <MenuButton
        {...row}
        highlighted={highlighted || metaOpen}
        label={
          <span
            className={`${labelFade ? 'faded-line block' : 'flex items-baseline overflow-hidden'} ${meta ? 'mr-8' : ''} ${colour}`}
          >
            {labelFade ? label : <span className="truncate">{label}</span>}
            {labelSuffix && <span className="text-dim text-small ml-1.5 inline-block shrink-0">{labelSuffix}</span>}
          </span>
        }
      />
      {meta && (
        <span className={`absolute inset-y-0 flex items-center ${isSelected === undefined ? 'right-2' : 'right-7.5'}`}>
          {typeof meta === 'function' ? meta(hovered) : meta}
        </span>
      )}
      {popup}
    </div>
  );
}
