import { type ComponentProps, useState } from 'react';

interface PlainTextAreaProps extends ComponentProps<'textarea'> {
  /** The text at first. Later changes come from `followText`. */
  text: string;
}

/** A text area as large as its container, which is quick with long texts, too. */
export function PlainTextArea({ text, className, ...rest }: PlainTextAreaProps) {
  // Later changes of `text` are ignored. Setting a long text in the page would lay it out twice.
  const [firstText] = useState(text);
  return (
    // Without a form, the browser searches the whole page at each letter for fields to fill in.
    <form className="contents">
      <textarea
        spellCheck={false}
        autoCapitalize="off"
        autoCorrect="off"
        {...rest}
        defaultValue={firstText}
        className={`caret-highlight size-full resize-none overflow-hidden whitespace-pre ${className}`}
      />
    </form>
  );
}
