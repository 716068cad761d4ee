import { type ComponentProps, useRef } from 'react';
import { CodeSheet } from './code-sheet';
import type { TextSource } from './follow-text';
import { PlainTextArea } from './plain-text-area';

interface CodeAreaProps
  extends Omit<ComponentProps<'textarea'>, 'ref' | 'value' | 'defaultValue' | 'onChange' | 'className'> {
  source: TextSource;
  /** The name's ending chooses the grammar. Null for a text without colours. */
  filename: string | null;
}

/** An editor for code, which fills its container. Typing a letter renders only its line. */
export function CodeArea({ source, filename, ...rest }: CodeAreaProps) {
  const box = useRef<HTMLTextAreaElement>(null);
  return (
    <CodeSheet key={filename} {...{ box, source, filename }}>
      <PlainTextArea {...rest} ref={box} className="py-2.5 text-transparent outline-none" />
    </CodeSheet>
  );
}
