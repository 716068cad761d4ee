import type { ITheme } from '@xterm/xterm';
import { ANSI_PALETTE_VARS } from '../../tools/terminal/ansi-colors';

const COLORS = {
  foreground: '--color-terminal-text',
  cursor: '--color-terminal-text',
  cursorAccent: '--color-surface-card',
  selectionBackground: '--color-selection',
  ...ANSI_PALETTE_VARS,
} as const;

/** The colours of the scheme in which the window shows now. */
export function readTerminalTheme(): ITheme {
  const style = getComputedStyle(document.documentElement);
  const colors = Object.entries(COLORS).map(([name, variable]) => [name, style.getPropertyValue(variable).trim()]);
  return { ...Object.fromEntries(colors), background: 'rgba(0,0,0,0)' };
}
