import { LoaderCircle, type LucideIcon } from 'lucide-react';
import { Button } from '../controls/button';

interface ActionButtonProps {
  icon?: LucideIcon;
  label: string;
  /** For labels that say too little by themselves. */
  'aria-label'?: string;
  onClick?: () => void;
  disabled?: boolean;
  /** Whether the button's action is running. */
  loading?: boolean;
  loadingLabel?: string;
  iconPosition?: 'start' | 'end';
  variant?: 'default' | 'accent' | 'danger';
  minWidth?: string;
  maxWidth?: string;
  /** Whether a label that is too long ends in dots. */
  truncate?: boolean;
}

/** A button for an action on one item of a page. Buttons below one another have the same width. */
export function ActionButton({
  icon,
  label,
  loading = false,
  loadingLabel,
  iconPosition = 'end',
  variant = 'default',
  minWidth = '120px',
  maxWidth,
  truncate = true,
  ...rest
}: ActionButtonProps) {
  const slot = icon ?? (loading && !loadingLabel ? LoaderCircle : undefined); // else the button shows its own spinner
  return (
    <Button
      {...rest}
      variant={variant === 'accent' ? 'primary' : variant}
      icon={slot}
      busy={loading}
      busyLabel={loadingLabel}
      style={{ minWidth, maxWidth }}
      className={slot && iconPosition === 'end' ? 'flex-row-reverse justify-between!' : ''}
    >
      <span className={truncate ? 'block truncate' : ''}>{label}</span>
    </Button>
  );
}
