import { useState } from 'react';

export function Button({ name, onClick }: { name: string; onClick: () => unknown }) {
  return (
    <button type="button" className="rounded-large border-line border px-3 py-1" onClick={onClick}>
      {name}
    </button>
  );
}

export function Problem({ text }: { text: string | null }) {
  return (
    text && (
      <p role="alert" className="text-error-ink">
        {text}
      </p>
    )
  );
}

interface TextBoxProps {
  name: string;
  text: string;
  onChange: (text: string) => void;
  /** The user presses Enter. Shift+Enter begins a new line. */
  onEnter: () => unknown;
  isReadOnly?: boolean;
}

export function TextBox({ name, text, onChange, onEnter, isReadOnly }: TextBoxProps) {
  return (
    <textarea
      aria-label={name}
      className="rounded-large border-line bg-surface-raised grow border p-2"
      rows={text.includes('\n') ? 3 : 1}
      readOnly={isReadOnly}
      value={text}
      onChange={(event) => onChange(event.target.value)}
      onKeyDown={(event) => {
        if (event.key !== 'Enter' || event.shiftKey || event.nativeEvent.isComposing) return;
        event.preventDefault();
        onEnter();
      }}
    />
  );
}

interface TextEditorProps {
  name: string;
  text: string;
  onSave: (text: string) => unknown;
  onCancel: () => unknown;
}

export function TextEditor({ name, text, onSave, onCancel }: TextEditorProps) {
  const [draft, setDraft] = useState(text);
  const save = () => draft.trim() && onSave(draft.trim());
  return (
    <div className="flex grow gap-2">
      <TextBox name={name} text={draft} onChange={setDraft} onEnter={save} />
      <Button name="Save" onClick={save} />
      <Button name="Cancel" onClick={onCancel} />
    </div>
  );
}
