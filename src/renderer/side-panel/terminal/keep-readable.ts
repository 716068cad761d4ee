import type { Terminal } from '@xterm/xterm';

/** Modes in which a program gets clicks and turns of the wheel. */
const MOUSE_MODES = [9, 1000, 1002, 1003];
/** Commands that set colours of the palette, the text, the background and the cursor, and that set them back. */
const COLOR_COMMANDS = [4, 10, 11, 12, 104, 110, 111, 112];

/**
 * Commands that take as many steps as the program says, and what a step costs. They repeat a letter, jump over tabs, or
 * move lines, which takes longer.
 */
const STEP_COSTS = { b: 1, I: 1, Z: 1, L: 100, M: 100, S: 100, T: 100 };
/** Limits the cost of all steps before the window can react again. Thousands of lines across a wide panel cost less. */
const MAX_COST = 1_000_000;

/**
 * Ignores what a program asks of the terminal's mouse and colours, and commands with far too many steps. It gets no
 * input anyway, and may have ended long ago: people must still be able to scroll, select and read its output.
 */
export function keepReadable(terminal: Terminal) {
  const { parser } = terminal;
  parser.registerCsiHandler({ prefix: '?', final: 'h' }, (modes) => MOUSE_MODES.some((mode) => modes.includes(mode)));
  for (const command of COLOR_COMMANDS) parser.registerOscHandler(command, () => true);

  let left = MAX_COST;
  terminal.onWriteParsed(() => {
    left = MAX_COST;
  });
  for (const [final, stepCost] of Object.entries(STEP_COSTS)) {
    parser.registerCsiHandler({ final }, ([steps]) => {
      const cost = Math.max(1, Number(steps)) * stepCost;
      if (cost > left) return true;
      left -= cost;
      return false;
    });
  }
}
