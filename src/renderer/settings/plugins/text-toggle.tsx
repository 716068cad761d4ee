import type { ReactNode } from 'react';

interface TextToggleProps {
  isOn: boolean;
  onChange(isOn: boolean): void;
  className?: string;
  /** Says what it shows. */
  children: ReactNode;
}

/** Shows the rest of what stands beside it. */
export const TextToggle = ({ isOn, onChange, className = '', children }: TextToggleProps) => (
  <button
    type="button"
    aria-expanded={isOn}
    onClick={() => onChange(!isOn)}
    className={`text-normal text-dim hover:text-highlight duration-hover rounded-small transition-colors ${className}`}
  >
    {isOn ? 'Show less' : children}
  </button>
);
