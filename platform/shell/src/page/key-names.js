// @ts-check
/**
 * Returns names of shortcuts like "Ctrl+Shift+KeyN" and "Ctrl+Comma". A letter or punctuation mark stands for the key
 * that types it.
 */

const PUNCTUATION = new Map([
  [',', 'Comma'],
  ['.', 'Period'],
  ['/', 'Slash'],
  [';', 'Semicolon'],
  ["'", 'Quote'],
  ['[', 'BracketLeft'],
  [']', 'BracketRight'],
  ['\\', 'Backslash'],
  ['-', 'Minus'],
  ['=', 'Equal'],
  ['+', 'Plus'],
  ['`', 'Backquote'],
]);

/** @param {KeyboardEvent} event */
// biome-ignore lint/correctness/noUnusedVariables: called by the script that this file becomes a part of
function nameOfKey(event) {
  // Uses the character of the key, not its position. For keyboards without Latin letters, `keyCode` has the Latin
  // letter.
  const letter = event.keyCode >= 65 && event.keyCode <= 90 && `Key${String.fromCharCode(event.keyCode)}`;
  const key = letter || (PUNCTUATION.get(event.key) ?? event.code);
  const held = [event.ctrlKey && 'Ctrl', event.metaKey && 'Meta', event.altKey && 'Alt', event.shiftKey && 'Shift'];
  return [...held.filter(Boolean), key].join('+');
}
