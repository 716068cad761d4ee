import type { ComponentProps } from 'react';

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
      {...rest}
      className={`caret-highlight size-full resize-none overflow-hidden whitespace-pre ${className}`}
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
