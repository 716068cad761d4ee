const ARIA_KEYS = new Map([
  ['⌘', 'Meta'],
  ['⌃', 'Control'],
  ['Ctrl', 'Control'],
  ['⌥', 'Alt'],
  ['⇧', 'Shift'],
  ['⏎', 'Enter'],
  ['esc', 'Escape'],
]);

/** Returns what the attribute `aria-keyshortcuts` says for a shortcut that is written for people, like "Ctrl+K" or "⇧⌘K". */
export function ariaKeyshortcuts(hotkey = ''): string | undefined {
  const keys = hotkey.match(/[⌘⌃⌥⇧⏎]|[^⌘⌃⌥⇧⏎+]+/g);
  return keys?.map((key) => ARIA_KEYS.get(key) ?? key).join('+');
}
