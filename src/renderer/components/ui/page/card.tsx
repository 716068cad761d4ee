import type { ComponentProps, ElementType } from 'react';

type CardProps<As extends ElementType> = ComponentProps<As> & {
  as?: As;
  /** Whether the card is clickable. */
  interactive?: boolean;
};

export function Card<As extends ElementType = 'div'>({
  as,
  interactive = false,
  className = '',
  ...rest
}: CardProps<As>) {
  const Element: ElementType = as ?? 'div';
  const look = interactive
    ? 'duration-hover hover:border-line hover:bg-[linear-gradient(var(--color-surface-hover)_0_0)] cursor-pointer transition-colors'
    : '';
  return (
    <Element {...rest} className={`border-line-faint bg-surface-raised rounded-card border ${look} ${className}`} />
  );
}
