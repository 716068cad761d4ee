interface MarkdownEditorProps {
  value: string;
  onChange(markdown: string): void;
  onBlur?(): void;
  onFocus?(): void;
  placeholder?: string;
  className?: string;
}

/** Markdown that people edit in place. */
export function MarkdownEditor({
  value,
  onChange,
  onBlur,
  onFocus,
  placeholder = 'Add context...',
  className = '',
}: MarkdownEditorProps) {
  return (
    <textarea
      aria-label={placeholder}
      value={value}
      placeholder={placeholder}
      onChange={(event) => onChange(event.target.value)}
      onBlur={onBlur}
      onFocus={onFocus}
      className={`text-medium text-primary placeholder:text-faint field-sizing-content w-full resize-none bg-transparent outline-none ${className}`}
    />
  );
}
