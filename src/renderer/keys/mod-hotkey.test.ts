import { afterEach, expect, test, vi } from 'vitest';
import { modHotkey } from './mod-hotkey';

afterEach(() => void vi.unstubAllGlobals());

test.each<[Parameters<typeof modHotkey>, string, string]>([
  [['Enter'], '⌘⏎', 'Ctrl+Enter'],
  [['B', true, true], '⌥⇧⌘B', 'Alt+Shift+Ctrl+B'],
  [[], '⌘', 'Ctrl'],
])('the shortcut of %j', (keys, onMac, elsewhere) => {
  vi.stubGlobal('desktopBridge', { platform: 'darwin' });
  expect(modHotkey(...keys)).toBe(onMac);
  vi.stubGlobal('desktopBridge', { platform: 'linux' });
  expect(modHotkey(...keys)).toBe(elsewhere);
});
