const MAC_KEY_SYMBOLS = new Map([
  ['Enter', '⏎'],
  ['Shift', '⇧'],
  ['Alt', '⌥'],
  ['Ctrl', '⌃'],
]);

/** Returns a shortcut with the platform's command key, as that platform writes it. Without `key`, only the command key. */
export function modHotkey(key = '', alt = false, shift = false): string {
  if (desktopBridge.platform === 'darwin') {
    return `${alt ? '⌥' : ''}${shift ? '⇧' : ''}⌘${MAC_KEY_SYMBOLS.get(key) ?? key}`;
  }
  return `${alt ? 'Alt+' : ''}${shift ? 'Shift+' : ''}Ctrl${key && `+${key}`}`;
}
