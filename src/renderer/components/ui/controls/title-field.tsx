import { type KeyboardEvent, type ReactNode, useEffect, useRef, useState } from 'react';

interface TitleFieldProps {
  title: string;
  /** What was typed earlier and is not stored yet. */
  typed?: string;
  onType?(text: string): void;
  'aria-label'?: string;
  /** Null when the old title stays. */
  onEnd(text: string | null, isByKey: boolean): void;
  /** Stands before the title. */
  children?: ReactNode;
}

/** Takes the row's place, with the letters where they were. A press anywhere else only ends it. */
export function TitleField({
  title,
  typed = title,
  onType,
  'aria-label': name = 'Title',
  onEnd,
  children,
}: TitleFieldProps) {
  const field = useRef<HTMLInputElement>(null);
  /** It may change meanwhile, and must not come back where the user has typed nothing. */
  const [before] = useState(title);
  const end = (text: string | null, isByKey: boolean) => onEnd(text === before ? null : text, isByKey);
  useEffect(() => {
    field.current?.select();
    document.body.classList.add('pointer-events-none');
    return () => document.body.classList.remove('pointer-events-none');
  }, []);

  const takeKey = (event: KeyboardEvent<HTMLInputElement>) => {
    if (event.key !== 'Enter' && event.key !== 'Escape') return;
    event.preventDefault();
    end(event.key === 'Enter' ? event.currentTarget.value : null, true);
  };
  return (
    <div className="rounded-medium bg-surface-raised outline-line-strong pointer-events-auto flex size-full items-center gap-2 px-2 outline -outline-offset-1">
      {children}
      <input
        ref={field}
        // biome-ignore lint/a11y/noAutofocus: the user has just asked for it
        autoFocus
        aria-label={name}
        defaultValue={typed}
        onChange={({ currentTarget }) => onType?.(currentTarget.value)}
        onKeyDown={takeKey}
        onBlur={({ currentTarget }) => {
          if (document.hasFocus()) end(currentTarget.value, false); // else the window has lost it, not the field
        }}
        className="text-highlight min-w-0 flex-1 outline-none"
      />
    </div>
  );
}
