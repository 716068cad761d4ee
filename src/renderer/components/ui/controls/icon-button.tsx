import type { LucideIcon } from 'lucide-react';
import type { ComponentProps } from 'react';

const SIZE_TIERS = {
  small: { box: 'size-6', glyph: 14, stroke: 2 },
  medium: { box: 'size-7', glyph: 14, stroke: 2 },
  large: { box: 'size-8', glyph: 16, stroke: 2 },
  composer: { box: 'size-6', glyph: 18, stroke: 2.5 },
};

const VARIANT_CLASSES = {
  ghost: 'text-primary enabled:hover:bg-surface-hover',
  /** For a button that floats over content. */
  emphasis: 'text-primary border border-line bg-popover-bg shadow-popover',
  /** Pressed in or selected. */
  active: 'bg-surface-active text-highlight',
};

interface IconButtonProps extends Omit<ComponentProps<'button'>, 'children'> {
  icon: LucideIcon;
  'aria-label': string;
  size?: keyof typeof SIZE_TIERS;
  /** The class that rounds the button's corners. */
  rounded?: string;
  variant?: keyof typeof VARIANT_CLASSES;
  iconClassName?: string;
}

export function IconButton({
  icon: Icon,
  size = 'medium',
  rounded = 'rounded-full',
  variant = 'ghost',
  className = '',
  iconClassName = '',
  ...rest
}: IconButtonProps) {
  const { box, glyph, stroke } = SIZE_TIERS[size];
  return (
    <button
      type="button"
      {...rest}
      // A disabled button lets the pointer through to the tooltip around it. None drags the window by its title bar.
      className={`duration-hover enabled:hover:text-highlight disabled:text-dim inline-flex shrink-0 items-center justify-center transition-colors disabled:pointer-events-none disabled:opacity-50 aria-disabled:pointer-events-none aria-disabled:opacity-50 ${box} ${rounded} ${VARIANT_CLASSES[variant]} ${className}`}
    >
      <Icon size={glyph} strokeWidth={stroke} className={iconClassName} />
    </button>
  );
}
