import { type KeyboardEvent, type ReactNode, useEffect, useEffectEvent, useRef, useState } from 'react';
import { isKeyboardInUse, isWriting } from '../../../keys/focused';
import { giveFocusBack } from '../floating-layer';

interface TitleFieldProps {
  title: string;
  /** Text that was typed earlier and is not saved yet. */
  typed?: string;
  onType?(text: string): void;
  'aria-label'?: string;
  /** Called at the end, with the new title, or null when the old one stays. After `isByKeys`, the keys go on from there. */
  onEnd(text: string | null, isByKeys: boolean): void;
  /** Drawn before the title. */
  children?: ReactNode;
}

/** A field for a new title. It replaces the row, with the letters in the same place. A press elsewhere only ends this. */
export function TitleField({
  title,
  typed = title,
  onType,
  'aria-label': name = 'Title',
  onEnd,
  children,
}: TitleFieldProps) {
  const field = useRef<HTMLInputElement>(null);
  /** The title at the beginning. If it changes meanwhile, the old one must not come back when the user has typed nothing. */
  const [before] = useState(title);
  const end = (text: string | null, isByKey: boolean) => onEnd(text === before ? null : text, isByKey && isByKeys);
  /** The text that people were writing. They go on there. */
  const [written] = useState(() => (isWriting() ? document.activeElement : null));
  const [isByKeys] = useState(() => !written && isKeyboardInUse());
  useEffect(() => {
    field.current?.select();
    document.body.classList.add('pointer-events-none');
    return () => {
      document.body.classList.remove('pointer-events-none');
      giveFocusBack(null, written);
    };
  }, [written]);
  const endAtLeaving = useEffectEvent(() => field.current && end(field.current.value, false));
  useEffect(() => {
    // Before others ask whether anything is unsaved.
    addEventListener('beforeunload', endAtLeaving, { capture: true });
    return () => removeEventListener('beforeunload', endAtLeaving, { capture: true });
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
          if (document.hasFocus()) end(currentTarget.value, false); // else the window has lost the focus, not the field
        }}
        className="text-highlight min-w-0 flex-1 outline-none"
      />
    </div>
  );
}
