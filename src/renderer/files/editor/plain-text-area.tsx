import { type ComponentProps, useState } from 'react';

interface PlainTextAreaProps extends ComponentProps<'textarea'> {
  /** Begins with it. From then on the text belongs to `followText`. */
  text: string;
}

/** As large as its container, and quick also with long texts. */
export function PlainTextArea({ text, className, ...rest }: PlainTextAreaProps) {
  // A text area that is given a long text once it is in the page lays it out twice.
  const [firstText] = useState(text);
  return (
    // Outside of a form, the browser looks through the whole page at each letter, for what it could fill in.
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
