import { Check } from 'lucide-react';
import type { ComponentProps, MouseEvent } from 'react';

interface CheckboxProps extends Omit<ComponentProps<'button'>, 'onChange' | 'children'> {
  checked: boolean;
  /** The click tells which keys were held. */
  onChange(event: MouseEvent): void;
}

/** A checkbox for rows that are clickable themselves. Its clicks don't reach them. */
export function Checkbox({ checked, onChange, className = '', ...rest }: CheckboxProps) {
  return (
    // biome-ignore lint/a11y/useSemanticElements: a native one tells of no held keys, and looks different everywhere
    <button
      type="button"
      role="checkbox"
      {...rest}
      aria-checked={checked}
      onClick={(event) => {
        event.stopPropagation();
        onChange(event);
      }}
      className={`rounded-small inline-flex size-3.5 shrink-0 items-center justify-center border disabled:opacity-50 ${checked ? 'bg-button text-on-button border-transparent' : 'border-line-strong'} ${className}`}
    >
      {checked && <Check size={10} strokeWidth={3} />}
    </button>
  );
}
