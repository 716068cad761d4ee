import { renderToString } from 'katex';
import { memo } from 'react';
import 'katex/dist/katex.min.css';

interface FormulaProps {
  source: string;
  /** With a line of its own. */
  isLarge: boolean;
}

/** Typeset again only when it changes: that takes far longer than anything else in a text. */
export const Formula = memo(function Formula({ source, isLarge }: FormulaProps) {
  const html = renderToString(source, {
    displayMode: isLarge,
    strict: 'ignore',
    // One that is still being written is none yet: it shows as it stands, without alarm.
    throwOnError: false,
    errorColor: 'currentColor',
  });
  // biome-ignore lint/security/noDangerouslySetInnerHtml: the typesetter escapes what it is given
  return <span className="contents" dangerouslySetInnerHTML={{ __html: html }} />;
});
