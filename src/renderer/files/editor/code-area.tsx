import { type ComponentProps, useRef, useState } from 'react';
import { CodeSheet } from './code-sheet';
import type { TextSource } from './follow-text';

interface CodeAreaProps
  extends Omit<ComponentProps<'textarea'>, 'ref' | 'value' | 'defaultValue' | 'onChange' | 'className'> {
  source: TextSource;
  /** Its ending chooses the grammar. Null for a text without colours. */
  filename: string | null;
}

/** Where code is written. It fills its container, and nothing is drawn for a letter but the letter's line. */
export function CodeArea({ source, filename, ...rest }: CodeAreaProps) {
  const box = useRef<HTMLTextAreaElement>(null);
  // A text area that is given a long text once it is in the page lays it out twice.
  const [text] = useState(source.getText);
  return (
    <CodeSheet key={filename} {...{ box, source, filename }}>
      {/* Outside of a form, the browser looks through the whole page at each letter, for what it could fill in. */}
      <form className="contents">
        <textarea
          spellCheck={false}
          autoCapitalize="off"
          autoCorrect="off"
          {...rest}
          ref={box}
          defaultValue={text}
          className={`caret-highlight size-full resize-none overflow-hidden py-2.5 whitespace-pre outline-none ${filename === null ? 'text-primary' : 'text-transparent'}`}
        />
      </form>
    </CodeSheet>
  );
}
