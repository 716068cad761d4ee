import { useEffect, useState } from 'react';

const REST_MS = 300;
const FORMULA_END_RE = /(?:\$|\\\))$/;
const UNCLEAR_LINE_RE = /^[\s>]*(?:[-+*=#`~$|]+|\d+[.)]?)[ \t]*$/;

/**
 * Ends the last line once the text has come to rest: a formula that stands alone in it is set large. Until then, or until
 * it goes on, holds back a line of nothing but marks: a lone dash would make the line before it a heading for a moment,
 * and a number would belong to it.
 */
export function useClearEnd(text: string): string {
  const [rested, setRested] = useState(text);
  const lastLine = text.lastIndexOf('\n') + 1;
  const isHeld = lastLine > 0 && UNCLEAR_LINE_RE.test(text.slice(lastLine));
  const isUnclear = text !== rested && (isHeld || FORMULA_END_RE.test(text));
  useEffect(() => {
    if (!isUnclear) return;
    const timer = setTimeout(() => setRested(text), REST_MS);
    return () => clearTimeout(timer);
  }, [isUnclear, text]);
  if (text === rested) return `${text}\n`;
  return isHeld ? text.slice(0, lastLine) : text;
}
