import { LoaderCircle, type LucideIcon } from 'lucide-react';
import { Button } from '../controls/button';

interface ActionButtonProps {
  icon?: LucideIcon;
  label: string;
  /** Where the label alone says too little. */
  'aria-label'?: string;
  onClick?: () => void;
  disabled?: boolean;
  /** Its work is under way. */
  loading?: boolean;
  loadingLabel?: string;
  iconPosition?: 'start' | 'end';
  variant?: 'default' | 'accent' | 'danger';
  minWidth?: string;
  maxWidth?: string;
  /** Whether a label that is too long ends in dots. */
  truncate?: boolean;
}

/** What people can do to one thing of a page. Buttons below one another are equally wide. */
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
  const slot = icon ?? (loading && !loadingLabel ? LoaderCircle : undefined); // the button shows its own spinner there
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
