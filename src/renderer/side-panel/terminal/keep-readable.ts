import type { Terminal } from '@xterm/xterm';

/** In these a program gets the clicks and turns of the wheel. */
const MOUSE_MODES = [9, 1000, 1002, 1003];
/** Set colours of the palette, of text, of the background and of the cursor. */
const COLOR_COMMANDS = [4, 10, 11, 12];

/**
 * Nothing goes back to the program, and it may be long gone: whatever it asked for, people can scroll, select and read what
 * it wrote.
 */
export function keepReadable({ parser }: Terminal) {
  parser.registerCsiHandler({ prefix: '?', final: 'h' }, (modes) => MOUSE_MODES.some((mode) => modes.includes(mode)));
  for (const command of COLOR_COMMANDS) parser.registerOscHandler(command, () => true);
}
