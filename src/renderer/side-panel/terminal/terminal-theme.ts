import type { ITheme } from '@xterm/xterm';
import { ANSI_PALETTE_VARS } from '../../tools/terminal/ansi-colors';

const COLORS = {
  foreground: '--color-terminal-text',
  cursor: '--color-terminal-text',
  cursorAccent: '--color-surface-card',
  selectionBackground: '--color-selection',
  ...ANSI_PALETTE_VARS,
} as const;

/** Returns the terminal's colours in the window's current colour scheme. */
export function readTerminalTheme(): ITheme {
  const style = getComputedStyle(document.documentElement);
  const colors = Object.entries(COLORS).map(([name, variable]) => [name, style.getPropertyValue(variable).trim()]);
  return { ...Object.fromEntries(colors), background: 'rgba(0,0,0,0)' };
}
