import type { ComponentProps } from 'react';

const SIZES = {
  default: { track: 'h-5.5 w-9.5', thumb: 'size-4.5', travel: 'translate-x-4' },
  small: { track: 'h-4.5 w-8', thumb: 'size-3.5', travel: 'translate-x-3.5' },
};

interface ToggleProps extends Omit<ComponentProps<'button'>, 'value' | 'onChange' | 'children'> {
  value: boolean;
  onChange?(value: boolean): void;
  size?: keyof typeof SIZES;
  /** If false, the switch only shows the value, for a row that takes the click itself. */
  interactive?: boolean;
}

export function Toggle({
  value,
  onChange,
  size = 'default',
  interactive = true,
  className = '',
  ...rest
}: ToggleProps) {
  const { track, thumb, travel } = SIZES[size];
  const look = `duration-hover relative inline-flex shrink-0 rounded-full p-0.5 transition-colors disabled:opacity-50 ${track} ${value ? 'bg-accent' : 'bg-surface-pressed'} ${className}`;
  const knob = (
    <span
      className={`shadow-raised duration-hover rounded-full bg-white transition-transform ${thumb} ${value ? travel : ''}`}
    />
  );
  if (!interactive) {
    return (
      <span aria-hidden="true" className={look}>
        {knob}
      </span>
    );
  }
  return (
    <button
      type="button"
      role="switch"
      {...rest}
      aria-checked={value}
      onClick={() => onChange?.(!value)}
      className={look}
    >
      {knob}
    </button>
  );
}
