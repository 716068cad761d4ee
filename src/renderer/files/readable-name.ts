import { revealHiddenInName } from '../conversation/prompts/revealed-text';

/** Shows every character, and no space at its ends. */
const PLAIN_RE = /^[!-~](?:[ -~]*[!-~])?$/;

/**
 * A name for reading: what would show as nothing, or alike for different names, is written as its byte or code.
 */
export function readableName(name: string) {
  if (PLAIN_RE.test(name)) return name;
  const text = name.replace(/\p{Cc}|[\udc80-\udcff]/gu, (character) => {
    // A byte that is no text travels as half a character.
    const byte = character.charCodeAt(0) & 0xff;
    return `\\x${byte.toString(16).padStart(2, '0')}`;
  });
  return revealHiddenInName(text).replace(/^ | $/g, '‹U+0020›');
}
