/** A name for reading: what would show as nothing, or alike for different names, is written as its byte. */
export function readableName(name: string) {
  return name.replace(/\p{Cc}|[\udc80-\udcff]/gu, (character) => {
    // A byte that is no text travels as half a character.
    const byte = character.charCodeAt(0) & 0xff;
    return `\\x${byte.toString(16).padStart(2, '0')}`;
  });
}
