import { type KeyboardEvent, type ReactNode, useRef, useState } from 'react';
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
  const hasBegun = useRef(false);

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
        // biome-ignore lint/a11y/noAutofocus: the user has just asked for it
        autoFocus
        aria-label={isNew ? 'New folder name' : 'Rename'}
        aria-invalid={refused !== null || undefined}
        defaultValue={name}
        readOnly={isBusy}
        onFocus={({ currentTarget }) => {
          if (!hasBegun.current) currentTarget.setSelectionRange(0, selected);
          hasBegun.current = true;
        }}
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
