import type { LucideIcon } from 'lucide-react';
import type { ComponentProps } from 'react';
import { ariaKeyshortcuts } from '../../../keys/aria-keyshortcuts';
import { asOneClick } from '../clicks/double-clicks';
import { KeyChip } from './key-chip';
import { Spinner } from './spinner';

const VARIANTS = {
  default: {
    look: 'border-line text-primary enabled:hover:bg-surface-hover enabled:hover:text-highlight',
    key: 'default',
  },
  /** The one main action of a group, at its right end. */
  primary: { look: 'border-transparent bg-button text-on-button enabled:hover:opacity-85', key: 'onButton' },
  danger: { look: 'border-transparent bg-error text-on-error enabled:hover:opacity-85', key: 'onError' },
} as const;

interface ButtonProps extends ComponentProps<'button'> {
  icon?: LucideIcon;
  variant?: keyof typeof VARIANTS;
  hotkey?: string;
  /** Whether the button's action is running. The button then keeps its width and the focus, and ignores clicks. */
  busy?: boolean;
  /** The label while the button is busy. Without it, a spinner covers the usual label. */
  busyLabel?: string;
}

export function Button({
  icon: Icon,
  variant = 'default',
  hotkey,
  busy = false,
  busyLabel,
  onClick,
  className = '',
  children,
  ...rest
}: ButtonProps) {
  const { look, key } = VARIANTS[variant];
  const isCovered = busy && !Icon && !busyLabel; // there is no other place for the spinner
  const chip = hotkey && (
    <span aria-hidden="true" className={`-mr-1 ml-0.5 inline-flex ${isCovered ? 'opacity-0' : ''}`}>
      <KeyChip tone={key}>{hotkey}</KeyChip>
    </span>
  );
  return (
    <button
      type="button"
      aria-keyshortcuts={ariaKeyshortcuts(hotkey)}
      {...rest}
      aria-disabled={busy || undefined}
      aria-busy={busy || undefined}
      onClick={busy ? (event) => event.preventDefault() : onClick && asOneClick(onClick)}
      className={`h-button rounded-large text-normal duration-hover relative inline-flex shrink-0 items-center justify-center gap-1.5 border px-2.5 font-medium whitespace-nowrap transition disabled:opacity-50 aria-disabled:pointer-events-none aria-disabled:opacity-50 ${look} ${className}`}
    >
      {Icon && (busy ? <Spinner size={10} tone="current" className="m-px" /> : <Icon size={12} strokeWidth={2} />)}
      {busyLabel ? (
        // Both labels take up space, so that the button keeps its width.
        <span className={`grid min-w-0 *:col-start-1 *:row-start-1 *:min-w-0 ${Icon ? '' : 'justify-items-center'}`}>
          <span aria-hidden={busy} className={`flex items-center gap-1.5 ${busy ? 'invisible' : ''}`}>
            <span className="min-w-0">{children}</span>
            {chip}
          </span>
          <span aria-hidden={!busy} className={`flex items-center gap-1.5 ${busy ? '' : 'invisible'}`}>
            {!Icon && <span className="size-3 p-px">{busy && <Spinner size={10} tone="current" />}</span>}
            <span className="truncate">{busyLabel}</span>
          </span>
        </span>
      ) : (
        <>
          <span className={`min-w-0 ${isCovered ? 'opacity-0' : ''}`}>{children}</span>
          {chip}
        </>
      )}
      {isCovered && <Spinner size={12} tone="current" className="absolute" />}
    </button>
  );
}
