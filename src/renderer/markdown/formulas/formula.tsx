import { renderToString } from 'katex';
import { memo } from 'react';
import 'katex/dist/katex.min.css';

interface FormulaProps {
  source: string;
  /** Set on a line of its own. */
  isLarge: boolean;
}

/** As wide as a paragraph: larger than any size that a formula needs to name. */
const MAX_EM = 50;

/** Typeset again only when it changes: that takes far longer than anything else in a text. */
export const Formula = memo(function Formula({ source, isLarge }: FormulaProps) {
  const html = renderToString(source, {
    displayMode: isLarge,
    strict: 'ignore',
    maxSize: MAX_EM,
    // A formula that is still being written is often invalid: it then shows as text, not as an error.
    throwOnError: false,
    errorColor: 'currentColor',
  });
  const typeset = { __html: html };
  // biome-ignore-start lint/security/noDangerouslySetInnerHtml: the typesetter escapes what it is given
  if (!isLarge) return <span className="contents" dangerouslySetInnerHTML={typeset} />;
  return (
    <span className="scroll-frame rounded-small -my-1 block">
      <span
        className="scroll-mask-x scroll-mask-auto block overflow-x-auto overflow-y-hidden"
        dangerouslySetInnerHTML={typeset}
      />
    </span>
  );
  // biome-ignore-end lint/security/noDangerouslySetInnerHtml: the typesetter escapes what it is given
});
