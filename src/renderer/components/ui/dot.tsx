export type StatusDotTone = 'success' | 'warning' | 'error' | 'neutral';

/** The colour of a dot, by its tone or by a device's status. */
export const STATUS_DOT_CLASS = {
  success: 'bg-success/60',
  warning: 'bg-warning/60',
  error: 'bg-error/60',
  neutral: 'bg-surface-strong',
  online: 'bg-success/60',
  idle: 'bg-warning/60',
  offline: 'bg-error/60',
} satisfies Record<StatusDotTone | 'online' | 'idle' | 'offline', string>;

interface DotProps {
  size?: 'default' | 'small';
  pulse?: boolean;
  className?: string;
  color?: string;
}

export function Dot({ size = 'default', pulse = false, className = '', color }: DotProps) {
  return (
    <span
      style={{ backgroundColor: color }}
      className={`inline-block shrink-0 rounded-full ${size === 'small' ? 'size-1.5' : 'size-2'} ${pulse ? 'pulse' : ''} ${className}`}
    />
  );
}
