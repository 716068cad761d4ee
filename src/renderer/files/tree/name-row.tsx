import { type KeyboardEvent, type ReactNode, useLayoutEffect, useRef, useState } from 'react';
import { isWriting } from '../../keys/focused';
import { RowIndent } from './row-look';

export interface Naming {
  /** The row that the name field replaces, or that it follows if the name is for something new. '' is the root. */
  path: string;
  isNew: boolean;
  depth: number;
  name: string;
  /** How much of the name is selected at first. */
  selected: number;
  /** Returns whether the name was accepted. */
  save(name: string): Promise<boolean>;
  end(): void;
}

interface NameRowProps {
  naming: Naming;
  /** Stands before the name. */
  children: ReactNode;
}

/** A row with a field for its name. A refused name stays in the field, so that the user can correct it. */
export function NameRow({ naming, children }: NameRowProps) {
  const { path, isNew, depth, name, selected, save, end } = naming;
  const [isBusy, setIsBusy] = useState(false);
  const [refused, setRefused] = useState<string | null>(null);
  const field = useRef<HTMLInputElement>(null);
  useLayoutEffect(() => {
    const { current: input } = field;
    // The text that people were writing: the menu has given the focus back by now. They go on there, unless they leave
    // the name by a click.
    const written = isWriting() ? (document.activeElement as HTMLElement) : null;
    input?.focus();
    input?.setSelectionRange(0, selected);
    return () => {
      if (document.activeElement === input) written?.focus({ preventScroll: true });
    };
  }, [selected]);

  const commit = async (typed: string) => {
    if (isBusy) return;
    if (typed.trim() === '' || typed === name) return end();
    setIsBusy(true);
    if (await save(typed)) return end();
    setIsBusy(false);
    setRefused(typed);
  };
  const takeKey = (event: KeyboardEvent<HTMLInputElement>) => {
    if (event.key !== 'Enter' && event.key !== 'Escape') return;
    if (event.nativeEvent.isComposing) return;
    event.preventDefault();
    if (event.key === 'Enter') void commit(event.currentTarget.value);
    else if (!isBusy) end();
  };
  return (
    <div
      role="treeitem"
      tabIndex={-1}
      aria-level={depth + 1}
      data-row={`entry:${path}`}
      className="h-tree-row text-normal flex items-center gap-1.5 px-2"
    >
      <RowIndent depth={depth} />
      <span className="text-dim flex w-4 shrink-0 justify-center">{children}</span>
      <input
        ref={field}
        aria-label={isNew ? 'New folder name' : 'Rename'}
        aria-invalid={refused !== null || undefined}
        defaultValue={name}
        readOnly={isBusy}
        onKeyDown={takeKey}
        onBlur={({ currentTarget: { value } }) => {
          if (!document.hasFocus()) return; // the window has lost the focus, not the field
          if (value === refused) end();
          else void commit(value);
        }}
        className={`bg-surface-raised text-highlight rounded-small -ml-1 h-6 min-w-0 flex-1 border px-[3px] outline-none ${refused === null ? 'border-line-strong' : 'border-error'}`}
      />
    </div>
  );
}
