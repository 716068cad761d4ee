import { applyChanges } from '@vorn/client-core/text/text-changes';
import type { ComponentProps } from 'react';
import type { TextBox } from './typing-and-undo';

/**
 * A text area as large as its container, which is quick with long texts, too. Its owner sets the text in the element: React
 * would write a `defaultValue` into the page again at each letter.
 */
export const PlainTextArea = ({ className, ...rest }: ComponentProps<'textarea'>) => (
  // Without a form, the browser searches the whole page at each letter for fields to fill in.
  <form className="contents">
    <textarea
      spellCheck={false}
      autoCapitalize="off"
      autoComplete="off" // or else the browser saves the whole text every second
      autoCorrect="off"
      data-left-by-clicks="" // people may only have read it
      {...rest}
      className={`caret-highlight size-full resize-none whitespace-pre ${className}`}
    />
  </form>
);

/** Sets the text of a text area. In a new one, the caret is at the beginning. */
export function fillArea(area: HTMLTextAreaElement, text: string) {
  if (area.value === text) return;
  const isNew = area.value === '';
  area.value = text;
  if (isNew) area.setSelectionRange(0, 0);
}

export const textAreaBox = (area: HTMLTextAreaElement): TextBox => ({
  element: area,
  getText: () => area.value,
  getSelection: () => ({ start: area.selectionStart, end: area.selectionEnd, direction: area.selectionDirection }),
  select: ({ start, end, direction }) => area.setSelectionRange(start, end, direction),
  change(changes) {
    if (changes.length > 0) area.value = applyChanges(area.value, changes);
  },
});
