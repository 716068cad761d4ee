import { type ITerminalInitOnlyOptions, type ITerminalOptions, Terminal } from '@xterm/xterm';
import { expect, onTestFinished, test } from 'vitest';
import { keepReadable } from './keep-readable';

function openTerminal(options: ITerminalOptions & ITerminalInitOnlyOptions = {}) {
  const terminal = new Terminal(options);
  onTestFinished(() => terminal.dispose());
  keepReadable(terminal);
  terminal.open(document.body.appendChild(document.createElement('div')));
  return { terminal, write: (text: string) => new Promise<void>((resolve) => terminal.write(text, resolve)) };
}

test('a program takes neither the mouse nor the colours', async () => {
  const { terminal, write } = openTerminal({ theme: { red: '#aa0000' } });
  await write('\u001b[?1000;1006h\u001b]4;1;#00bb00\u0007\u001b]11;#00bb00\u0007\u001b[?2004h\u001b[31mred');
  expect(terminal.modes).toMatchObject({ mouseTrackingMode: 'none', bracketedPasteMode: true });
  const text = () => [...document.querySelectorAll('.xterm-rows span')].find((span) => span.textContent === 'red');
  await expect.poll(() => text() && getComputedStyle(text() as Element).color).toBe('rgb(170, 0, 0)');
});

test.each([
  ...[...'bSTLMIZ'].map((final) => [`a large ${final}`, `a\u001b[2147483647${final}`]),
  ['a space that is repeated', ' \u001b[2147483647b'],
  ['many smaller steps', '\u001b[999L'.repeat(2000)],
  ['a letter with thousands of accents', `a${'\u0301'.repeat(16_000)}\u001b[999b`],
])('a few letters of output do not keep the terminal busy: %s', async (_, output) => {
  const { terminal, write } = openTerminal();
  await write('line\r\n'.repeat(2000));
  const start = performance.now();
  await write(`${output}\r\n\r\n=\u001b[9b`);
  expect(performance.now() - start).toBeLessThan(5000); // without a limit: minutes, or for ever
  const { baseY, cursorY } = terminal.buffer.active;
  expect(terminal.buffer.active.getLine(baseY + cursorY)?.translateToString(true)).toBe('==========');
});

test('thousands of lines that a program draws by repeating a letter are all there', async () => {
  const { terminal, write } = openTerminal({ cols: 200, scrollback: 5000 });
  await write('+-\u001b[196b+\r\n'.repeat(2000));
  const lines = Array.from({ length: 2000 }, (_, index) =>
    terminal.buffer.active.getLine(index)?.translateToString(true),
  );
  expect(new Set(lines)).toEqual(new Set([`+${'-'.repeat(197)}+`]));
});
