import { revealHiddenInName } from '../components/ui/revealed-text';

/** Matches names of visible ASCII characters, without spaces at the ends. */
const PLAIN_RE = /^[!-~](?:[ -~]*[!-~])?$/;

/**
 * Returns a name as people should read it: characters that are invisible or look like others show as their byte or
 * code.
 */
export function readableName(name: string) {
  if (PLAIN_RE.test(name)) return name;
  const text = name.replace(/\p{Cc}|[\udc80-\udcff]/gu, (character) => {
    // A byte that isn't valid UTF-8 arrives as a lone surrogate.
    const byte = character.charCodeAt(0) & 0xff;
    return `\\x${byte.toString(16).padStart(2, '0')}`;
  });
  return revealHiddenInName(text).replace(/^ | $/g, '‹U+0020›');
}
