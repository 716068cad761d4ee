/*
 * Turns typing, pasting and keys in the path field into changes of an edit that the parent holds.
 * The parent hands back the edit and its reading, and the field shows the last name of it, the
 * whole path or a proposal. Keys that move through the menu go to `pickerKeys`, since the focus
 * stays here.
 */
import { type ClipboardEvent, type KeyboardEvent, type RefObject, useLayoutEffect, useRef } from 'react';
import { latinLetter } from '../../keys/latin-letter';
import type { PickerKeyHandler } from './path-picker';
import { type PathEdit, type readEdit, spaced, unquote, unspaced } from './typed-path';

interface PathInputProps {
  input: RefObject<HTMLInputElement | null>;
  path: string;
  edit: PathEdit;
  /** What the edit makes of the path. */
  read: ReturnType<typeof readEdit>;
  /** Whether the menu with the entries is open, which the field's keys control. */
  isOpen: boolean;
  pickerKeys: RefObject<PickerKeyHandler | null>;
  onChange(changed: Partial<PathEdit>): void;
  onOpen(): void;
  onEnter(): void;
  /** The user gives up the edit. */
  onEnd(): void;
  onLeave(): void;
}

/** The text field of a path: what people type, paste and press there. */
export function PathInput({
  input,
  path,
  edit,
  read,
  isOpen,
  pickerKeys,
  onChange,
  onOpen,
  onEnter,
  onEnd,
  onLeave,
}: PathInputProps) {
  const { trim, typed, proposal, isAllSelected } = edit;
  const { segments, isRootCleared, base, leaf } = read;
  // One more than there are segments, so that the root goes too: /code/src takes three steps.
  const allTrimmed = segments.length + 1;

  /** Where the caret goes once the field shows the new text. */
  const nextCaret = useRef<number>(null);
  // Runs after every render, because the new text is there only once the parent has handed it
  // back. The null afterwards keeps later renders from moving the caret.
  useLayoutEffect(() => {
    if (nextCaret.current === null) return;
    input.current?.setSelectionRange(nextCaret.current, nextCaret.current);
    nextCaret.current = null;
  });
  useLayoutEffect(() => {
    if (isAllSelected) input.current?.select();
  }, [input, isAllSelected]);

  // The field shows only the last name, so `base` goes back before it: "src/" and "ma" make
  // "src/ma". With all selected, the text replaces the whole path.
  const type = (text: string) => {
    if (isAllSelected) onChange({ trim: allTrimmed, typed: text });
    else onChange({ typed: base + unspaced(text) });
  };

  const onPaste = (event: ClipboardEvent<HTMLInputElement>) => {
    const copied = event.clipboardData.getData('text/plain');
    const text = unquote(copied);
    const isFromHome = /^~(\/|$)/.test(text);
    if (isFromHome || text.startsWith('/')) {
      event.preventDefault();
      // An absolute path keeps the root and loses its own slash, while "~" replaces the root as
      // well.
      const pasted = isFromHome ? text : text.replace(/^[/\\]+/, '');
      onChange({ trim: isFromHome ? allTrimmed : segments.length, typed: pasted, isPasted: true });
      nextCaret.current = pasted.length; // too high if the field shows only the last name, which does no harm
    } else if (text && text !== copied) {
      // The browser would insert the text with its quotes, so it is put in by hand. Text that
      // needs no change is left to the browser.
      event.preventDefault();
      const { value, selectionStart, selectionEnd } = event.currentTarget;
      const before = unspaced(value.slice(0, selectionStart ?? value.length)) + unspaced(text);
      const after = unspaced(value.slice(selectionEnd ?? value.length));
      const all = isAllSelected ? before + after : base + before + after;
      onChange({ typed: all, ...(isAllSelected && { trim: allTrimmed }) });
      // Counts from the start of the last name. With base "src/", "x" pasted between "a" and "b"
      // makes "src/axb": 7 - 1 - 4 = 2, just after the "x". It would be negative if the last slash
      // came after the caret.
      nextCaret.current = Math.max(0, all.length - after.length - (all.lastIndexOf('/') + 1));
    }
  };

  const onKeyDown = (event: KeyboardEvent<HTMLInputElement>) => {
    const { key, shiftKey, altKey, nativeEvent, currentTarget } = event;
    // Enter and arrows belong to the input method while it composes a character.
    if (nativeEvent.isComposing) return;
    const isMod = event.metaKey || event.ctrlKey;
    const isUntouched = !typed && trim === 0 && proposal === null;
    const isAtStart = currentTarget.selectionStart === 0 && currentTarget.selectionEnd === 0;

    if (key === 'Escape') {
      if (!isOpen) return;
      event.stopPropagation();
      onEnd();
    } else if (isMod && !shiftKey && !altKey && latinLetter(event) === 'a') {
      if (proposal !== null || !(isAllSelected || isUntouched)) return;
      // `isAllSelected` does not change here, so the effect above would not select again.
      if (isAllSelected) currentTarget.select();
      else onChange({ isAllSelected: true });
    } else if (isMod && key === 'Backspace') {
      onChange({ trim: allTrimmed, typed: '' });
    } else if (key === 'Enter') {
      // A dialog around this may use Ctrl+Enter, but not before an edited path is settled.
      if (isMod && isUntouched) return;
      onEnter();
    } else if (isMod || altKey) {
      return;
    } else if (key === 'ArrowDown' || key === 'ArrowUp') {
      if (isAllSelected) onChange({});
      pickerKeys.current?.(key);
    } else if (key === 'Tab') {
      if (isAllSelected) onChange({});
      if (shiftKey) return;
      pickerKeys.current?.('Tab');
    } else if (key === 'Backspace' && isAtStart && proposal === null && !isAllSelected) {
      if (base) {
        // Removing the slash joins two names, and the caret goes between them: "src/lib/" before
        // "do" becomes "src/libdo", with the caret at 8 - 1 - 4 = 3.
        nextCaret.current = base.length - 1 - (base.lastIndexOf('/', base.length - 2) + 1);
        onChange({ typed: base.slice(0, -1) + leaf });
      } else if (!isRootCleared) {
        onChange({ trim: trim + 1 });
      } else return;
    } else return;
    // Only keys handled above get here. The others have returned, and keep their effect in the
    // browser.
    event.preventDefault();
  };

  return (
    <input
      ref={input}
      type="text"
      aria-label="Go to path"
      spellCheck={false}
      autoComplete="off"
      value={isAllSelected ? path : proposal === null ? leaf : spaced(proposal)}
      onChange={(event) => type(event.target.value)}
      onPaste={onPaste}
      onKeyDown={onKeyDown}
      onFocus={onOpen}
      onMouseDown={onOpen}
      // Stays open when the whole window loses the focus: people look something up elsewhere.
      onBlur={() => document.hasFocus() && onLeave()}
      className={`text-small field-sizing-content h-full min-w-6 flex-auto font-mono outline-none @max-[320px]:min-w-2 ${proposal === null ? 'text-highlight' : 'text-muted'}`}
    />
  );
}
