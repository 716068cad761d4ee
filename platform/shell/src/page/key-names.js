// @ts-check
/** Keys by names such as "Ctrl+Shift+KeyN" and "Ctrl+Comma": a letter or punctuation mark means the key that types it. */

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
  ['`', 'Backquote'],
]);

/** @param {KeyboardEvent} event */
// biome-ignore lint/correctness/noUnusedVariables: called by the script that this file becomes a part of
function nameOfKey(event) {
  // What the key types, not where it lies; on keyboards without Latin letters the browser knows which one it stands for.
  const letter = event.keyCode >= 65 && event.keyCode <= 90 && `Key${String.fromCharCode(event.keyCode)}`;
  const key = letter || (PUNCTUATION.get(event.key) ?? event.code);
  const held = [event.ctrlKey && 'Ctrl', event.metaKey && 'Meta', event.altKey && 'Alt', event.shiftKey && 'Shift'];
  return [...held.filter(Boolean), key].join('+');
}
