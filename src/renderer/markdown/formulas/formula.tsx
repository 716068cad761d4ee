import { ParseError, renderToString } from 'katex';
import { memo } from 'react';
import 'katex/dist/katex.min.css';

interface FormulaProps {
  source: string;
  /** Set on a line of its own. */
  isLarge: boolean;
}

/** Limits the sizes that a formula can set, as in "\rule{500em}{1em}", to the width of a paragraph, in em. */
const MAX_EM = 50;

/** More than some pages of mathematics have. A formula that takes more letters or elements shows as text. */
const MAX_LETTERS = 25_000;
const MAX_HTML = 1_000_000;
/**
 * How many signs may still wait to be read when a macro is used that the formula defines. The macro moves all that it is
 * given, and a few that double it and hand it on would take many seconds.
 */
const MAX_WAITING = 5000;

type Macro = string | { numArgs: number } | ((reader: { stack: readonly unknown[] }) => Macro);

/** Memoised, since typesetting a formula takes far longer than drawing anything else in a text. */
export const Formula = memo(function Formula({ source, isLarge }: FormulaProps) {
  let letters = 0;
  const html = renderToString(source, {
    displayMode: isLarge,
    strict: 'ignore',
    maxSize: MAX_EM,
    // The typesetter looks up here each sign and command that it reads, also those that macros write.
    macros: {
      hasOwnProperty(this: Record<string, Macro>, name: string) {
        letters += name.length;
        if (letters > MAX_LETTERS) throw new ParseError('too long');
        const macro = this[name];
        if (typeof macro === 'object' && macro.numArgs) {
          this[name] = ({ stack }) => {
            if (stack.length > MAX_WAITING) throw new ParseError('too long');
            return macro;
          };
        }
        return Object.hasOwn(this, name);
      },
    },
    // A formula that is still being written is often invalid: it then shows as text, not as an error.
    throwOnError: false,
    errorColor: 'currentColor',
  });
  if (html.length > MAX_HTML) return source;
  // Some screen readers say nothing of what stands within "semantics".
  const typeset = { __html: html.replace('<semantics>', '<semantics role="none">') };
  // biome-ignore-start lint/security/noDangerouslySetInnerHtml: the typesetter escapes what it is given
  if (!isLarge) return <span className="contents" dangerouslySetInnerHTML={typeset} />;
  return (
    <span className="large-formula scroll-frame rounded-small -my-1 block [&+br]:hidden [p>&:has(+br)]:mb-1 [p>br+&]:mt-1">
      <span className="scroll-mask-x block overflow-x-auto overflow-y-hidden" dangerouslySetInnerHTML={typeset} />
    </span>
  );
  // biome-ignore-end lint/security/noDangerouslySetInnerHtml: the typesetter escapes what it is given
});
