import { type ComponentProps, type RefObject, useState } from 'react';
import { CodeSheet } from './code-sheet';
import type { TextSource } from './follow-text';

interface CodeAreaProps extends Omit<ComponentProps<'textarea'>, 'value' | 'defaultValue' | 'onChange'> {
  ref: RefObject<HTMLTextAreaElement | null>;
  source: TextSource;
  /** Its ending chooses the grammar. Null for a text without colours. */
  filename: string | null;
}

/** Where code is written. It fills its container, and nothing is drawn for a letter but the letter's line. */
export function CodeArea({ ref, source, filename, className = '', ...rest }: CodeAreaProps) {
  // A text area that is given a long text once it is in the page lays it out twice.
  const [text] = useState(source.getText);
  return (
    <CodeSheet key={filename} {...{ box: ref, source, filename }}>
      {/* Outside of a form, the browser looks through the whole page at each letter, for what it could fill in. */}
      <form className="contents">
        <textarea
          spellCheck={false}
          autoCapitalize="off"
          autoCorrect="off"
          {...rest}
          ref={ref}
          defaultValue={text}
          className={`caret-highlight size-full resize-none overflow-hidden py-2.5 whitespace-pre outline-none ${filename === null ? 'text-primary' : 'text-transparent'} ${className}`}
        />
      </form>
    </CodeSheet>
  );
}
