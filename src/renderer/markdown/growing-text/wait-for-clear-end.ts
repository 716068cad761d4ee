import { useEffect, useState } from 'react';

const REST_MS = 300;
const FORMULA_END_RE = /(?:\$|\\\))[ \t]*$/;
const UNCLEAR_LINE_RE = /^[\s>]*(?:(?:[-+*=#`~$|]+|\d+[.)]?)[ \t]*|\[[^\]]*(?:\]:?[ \t]*)?)$/;
const LINK_DEFINITION_RE = /^\[[^\]^][^\]]*\]:[ \t]*\S+/;

/**
 * Returns a growing text without an end that is still ambiguous, and would be drawn as something else for a moment.
 * Once the text has rested, returns all of it with a line break, so that a formula alone in the last line is set large.
 */
export function useClearEnd(text: string): string {
  const [rested, setRested] = useState(text);
  const lastLine = text.lastIndexOf('\n') + 1;
  const clear = lastLine + clearLength(text.slice(lastLine), lastLine === 0);
  const isUnclear = text !== rested && (clear < text.length || FORMULA_END_RE.test(text));
  useEffect(() => {
    if (!isUnclear) return;
    const timer = setTimeout(() => setRested(text), REST_MS);
    return () => clearTimeout(timer);
  }, [isUnclear, text]);
  return text === rested ? `${text}\n` : text.slice(0, clear);
}

function clearLength(line: string, isFirst: boolean): number {
  // A lone dash would make the line before it a heading, and a lone number would be read as part of that line.
  if (!isFirst && UNCLEAR_LINE_RE.test(line)) return 0;
  // A definition with an unfinished title is none, and links to it would show as text: so the title waits.
  const [definition] = LINK_DEFINITION_RE.exec(line) ?? [];
  if (definition) return definition.length;
  // "$5-$" is a formula, and "$5-$10" is none.
  return /[^$]\$$/.test(line.slice(-2)) ? line.length - 1 : line.length;
}
