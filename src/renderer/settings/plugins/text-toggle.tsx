import type { ReactNode } from 'react';

interface TextToggleProps {
  isOn: boolean;
  onChange(isOn: boolean): void;
  className?: string;
  /** Names what the button shows. */
  children: ReactNode;
}

/** A button that shows the rest of the content beside it. */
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
