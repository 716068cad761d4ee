import type { AnsiColor, AnsiStyle } from './parse-ansi';

/** The terminal's own sixteen colours, in the order of its palette. The stylesheet has each for both colour schemes. */
export const ANSI_PALETTE_VARS = {
  black: '--color-ansi-black',
  red: '--color-ansi-red',
  green: '--color-ansi-green',
  yellow: '--color-ansi-yellow',
  blue: '--color-ansi-blue',
  magenta: '--color-ansi-magenta',
  cyan: '--color-ansi-cyan',
  white: '--color-ansi-white',
  brightBlack: '--color-ansi-bright-black',
  brightRed: '--color-ansi-bright-red',
  brightGreen: '--color-ansi-bright-green',
  brightYellow: '--color-ansi-bright-yellow',
  brightBlue: '--color-ansi-bright-blue',
  brightMagenta: '--color-ansi-bright-magenta',
  brightCyan: '--color-ansi-bright-cyan',
  brightWhite: '--color-ansi-bright-white',
} as const;

const ANSI_COLOR_VARS = Object.values(ANSI_PALETTE_VARS);
const CUBE_STEPS = [0, 95, 135, 175, 215, 255];
const DEFAULT_FG = 'var(--solid-primary)';
const DEFAULT_BG = 'var(--color-popover-bg)';

/** The inline style of a run of terminal text. */
interface AnsiCss {
  color?: string;
  backgroundColor?: string;
  fontWeight?: number;
  opacity?: number;
  fontStyle?: 'italic';
  textDecorationLine?: string;
}

export function cssFor(style: AnsiStyle): AnsiCss {
  const { fg, bg } = resolveSpanColors(style);
  const lines = [style.underline && 'underline', style.strike && 'line-through'].filter(Boolean).join(' ');
  return {
    ...(fg && { color: fg }),
    ...(bg && { backgroundColor: bg }),
    ...(style.bold && { fontWeight: 600 }),
    ...(style.dim && { opacity: 0.6 }),
    ...(style.italic && { fontStyle: 'italic' }),
    ...(lines && { textDecorationLine: lines }),
  };
}

/** Returns the colours of a piece of text. Null stands for the colour around it. */
function resolveSpanColors({ fg, bg, bold, inverse }: AnsiStyle) {
  // As terminals do, bold text takes the bright form of a basic colour.
  const shown = bold && fg?.kind === 'palette' && fg.index < 8 ? { ...fg, index: fg.index + 8 } : fg;
  const [text, ground] = [shown && cssColor(shown), bg && cssColor(bg)];
  return inverse ? { fg: ground ?? DEFAULT_BG, bg: text ?? DEFAULT_FG } : { fg: text, bg: ground };
}

function cssColor(color: AnsiColor): string {
  if (color.kind === 'rgb') return hex(color.rgb);
  const { index } = color;
  const own = ANSI_COLOR_VARS[index];
  if (own) return `var(${own})`;
  if (index >= 232) return hex((8 + (index - 232) * 10) * 0x010101);
  const step = (place: number) => CUBE_STEPS[Math.floor((index - 16) / place) % 6] ?? 0;
  return hex(step(36) * 0x10000 + step(6) * 0x100 + step(1));
}

const hex = (rgb: number) => `#${rgb.toString(16).padStart(6, '0')}`;
