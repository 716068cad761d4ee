/*
 * Small controls that hold no state: the switch and the text box show what their props say and
 * report input through onChange, so they change only once the parent passes the new value back.
 * Handlers may return a promise, which nothing here awaits.
 */
import type { Ref } from 'react';

export function Button({ name, onClick }: { name: string; onClick: () => unknown }) {
  return (
    <button
      type="button"
      className="rounded-large border-line shrink-0 border px-3 py-1 whitespace-nowrap"
      onClick={onClick}
    >
      {name}
    </button>
  );
}

export const PageToCome = () => (
  <p className="text-medium text-muted py-12 text-center">This page comes with one of the next versions.</p>
);

/**
 * Null or an empty text renders nothing at all, so no empty alert is left in the page.
 */
export function Problem({ text }: { text: string | null }) {
  return (
    text && (
      <p role="alert" className="text-error-ink">
        {text}
      </p>
    )
  );
}

interface SwitchProps {
  name: string;
  isOn: boolean;
  onChange: (isOn: boolean) => void;
}

export function Switch({ name, isOn, onChange }: SwitchProps) {
  return (
    <label className="flex gap-2">
      <input type="checkbox" checked={isOn} onChange={(event) => onChange(event.target.checked)} />
      {name}
    </label>
  );
}

interface TextBoxProps {
  ref?: Ref<HTMLTextAreaElement>;
  name: string;
  text: string;
  onChange: (text: string) => void;
  /** The user presses Enter. Shift+Enter begins a new line. */
  onEnter: () => unknown;
  isReadOnly?: boolean;
}

export function TextBox({ ref, name, text, onChange, onEnter, isReadOnly }: TextBoxProps) {
  return (
    <textarea
      ref={ref}
      aria-label={name}
      className="rounded-card border-line focus:border-line-strong bg-surface-raised text-large text-highlight px-inset field-sizing-content max-h-48 min-w-0 grow resize-none border py-2 outline-none"
      readOnly={isReadOnly}
      value={text}
      onChange={(event) => onChange(event.target.value)}
      onKeyDown={(event) => {
        // An Enter that confirms a word in an input method must not send it, hence the isComposing
        // check. For a plain Enter the default is prevented, else a line break would land in the
        // text too.
        if (event.key !== 'Enter' || event.shiftKey || event.nativeEvent.isComposing) return;
        event.preventDefault();
        onEnter();
      }}
    />
  );
}
