import { afterEach, expect, test, vi } from 'vitest';
import { ariaKeyshortcuts } from './aria-keyshortcuts';
import { modHotkey } from './mod-hotkey';

afterEach(() => void vi.unstubAllGlobals());

test.each<[Parameters<typeof modHotkey>, ...Record<'platform' | 'written' | 'aria', string>[]]>([
  [
    ['Enter'],
    { platform: 'darwin', written: '⌘⏎', aria: 'Meta+Enter' },
    { platform: 'linux', written: 'Ctrl+Enter', aria: 'Control+Enter' },
  ],
  [
    ['B', true, true],
    { platform: 'darwin', written: '⌥⇧⌘B', aria: 'Alt+Shift+Meta+B' },
    { platform: 'linux', written: 'Alt+Shift+Ctrl+B', aria: 'Alt+Shift+Control+B' },
  ],
  [[], { platform: 'darwin', written: '⌘', aria: 'Meta' }, { platform: 'linux', written: 'Ctrl', aria: 'Control' }],
])('the shortcut of %j, for people and for screen readers', (keys, ...expected) => {
  for (const { platform, written, aria } of expected) {
    vi.stubGlobal('desktopBridge', { platform });
    expect(modHotkey(...keys)).toBe(written);
    expect(ariaKeyshortcuts(written)).toBe(aria);
  }
});

test.each([
  ['esc', 'Escape'],
  ['⏎', 'Enter'],
  ['1', '1'],
  ['', undefined],
])('the shortcut "%s" is %s for screen readers', (written, aria) => {
  expect(ariaKeyshortcuts(written)).toBe(aria);
});
