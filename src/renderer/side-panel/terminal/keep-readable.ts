import type { Terminal } from '@xterm/xterm';

/** Modes in which a program gets clicks and turns of the wheel. */
const MOUSE_MODES = [9, 1000, 1002, 1003];
/** Commands that set colours of the palette, the text, the background and the cursor. */
const COLOR_COMMANDS = [4, 10, 11, 12];

/**
 * Ignores what a program asks of the terminal's mouse and colours. It gets no input anyway, and may have ended long
 * ago: people must still be able to scroll, select and read its output.
 */
export function keepReadable({ parser }: Terminal) {
  parser.registerCsiHandler({ prefix: '?', final: 'h' }, (modes) => MOUSE_MODES.some((mode) => modes.includes(mode)));
  for (const command of COLOR_COMMANDS) parser.registerOscHandler(command, () => true);
}
