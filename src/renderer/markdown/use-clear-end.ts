import { useEffect, useState } from 'react';

const REST_MS = 300;
const UNCLEAR_LINE_RE = /^[\s>]*(?:[-+*=#`~$|]+|\d+[.)]?)[ \t]*$/;

/**
 * Holds back a last line of nothing but marks until it goes on, or the text has come to rest: a lone dash would make the
 * line before it a heading for a moment, and a number would belong to it.
 */
export function useClearEnd(text: string): string {
  const [rested, setRested] = useState(text);
  const lastLine = text.lastIndexOf('\n') + 1;
  const isHeld = text !== rested && lastLine > 0 && UNCLEAR_LINE_RE.test(text.slice(lastLine));
  useEffect(() => {
    if (!isHeld) return;
    const timer = setTimeout(() => setRested(text), REST_MS);
    return () => clearTimeout(timer);
  }, [isHeld, text]);
  return isHeld ? text.slice(0, lastLine) : text;
}
