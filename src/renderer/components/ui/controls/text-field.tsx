import { Search, X } from 'lucide-react';
import { type AriaAttributes, type ComponentProps, type ReactNode, useId } from 'react';

interface Caption {
  label?: string;
  /** Why the value is refused. */
  error?: string;
}

export function TextField({ label, error, className, ...rest }: Caption & ComponentProps<'input'>) {
  return (
    <Captioned {...{ label, error, className }}>
      {(look, aria) => <input type="text" {...rest} {...aria} className={`h-card-header ${look}`} />}
    </Captioned>
  );
}

export function TextArea({ label, error, className, ...rest }: Caption & ComponentProps<'textarea'>) {
  return (
    <Captioned {...{ label, error, className }}>
      {(look, aria) => <textarea rows={3} {...rest} {...aria} className={`py-2 ${look}`} />}
    </Captioned>
  );
}

interface CaptionedProps extends Caption {
  className: string | undefined;
  children(look: string, aria: AriaAttributes): ReactNode;
}

function Captioned({ label, error, className = '', children }: CaptionedProps) {
  const errorId = useId();
  const line = error ? 'border-error' : 'border-line enabled:hover:border-line-strong focus:border-line-strong';
  const look = `rounded-large text-highlight text-normal block w-full border px-3 disabled:opacity-50 ${line}`;
  return (
    <div className={`w-full wrap-anywhere ${className}`}>
      {/* biome-ignore lint/a11y/noLabelWithoutControl: its children hold the control */}
      <label className="block">
        {label && <span className="text-medium text-primary mb-1.5 block">{label}</span>}
        {children(look, error ? { 'aria-invalid': true, 'aria-describedby': errorId } : {})}
      </label>
      {error && (
        <p id={errorId} className="text-error-ink text-small mt-1">
          {error}
        </p>
      )}
    </div>
  );
}

interface SearchInputProps extends Omit<ComponentProps<'input'>, 'value' | 'onChange'> {
  value: string;
  onChange(value: string): void;
}

export function SearchInput({ value, onChange, className = '', ...rest }: SearchInputProps) {
  return (
    <span className={`h-row relative flex w-full items-center ${className}`}>
      <Search size={14} aria-hidden="true" className="text-dim pointer-events-none absolute left-2.5" />
      <input
        type="text"
        {...rest}
        value={value}
        onChange={(event) => onChange(event.target.value)}
        className="rounded-large border-line text-highlight text-normal hover:border-line-strong focus:border-line-strong size-full border px-8 [&::-webkit-search-cancel-button]:hidden"
      />
      {value && (
        <button
          type="button"
          aria-label="Clear"
          onClick={({ currentTarget }) => {
            (currentTarget.previousElementSibling as HTMLInputElement).focus(); // the button disappears with the text
            onChange('');
          }}
          className="rounded-medium text-dim duration-hover hover:text-highlight absolute right-1 flex size-6 items-center justify-center transition-colors"
        >
          <X size={12} />
        </button>
      )}
    </span>
  );
}
