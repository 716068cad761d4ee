import { type ITerminalInitOnlyOptions, type ITerminalOptions, Terminal } from '@xterm/xterm';
import { expect, onTestFinished, test } from 'vitest';
import { keepReadable } from './keep-readable';
import { TerminalWriter } from './terminal-writer';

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
])('a few letters of output do not keep the terminal busy: %s', async (_, output) => {
  const { terminal, write } = openTerminal();
  await write('line\r\n'.repeat(2000));
  const start = performance.now();
  await write(`${output}\r\n\r\n=\u001b[9b`);
  expect(performance.now() - start).toBeLessThan(5000); // without a limit: minutes, or for ever
  const { baseY, cursorY } = terminal.buffer.active;
  expect(terminal.buffer.active.getLine(baseY + cursorY)?.translateToString(true)).toBe('==========');
});

test.each([
  ['accents on one letter', `a${'\u0301'.repeat(99_999)}`],
  ['accents that come one by one', ['a', ...Array<string>(20_000).fill('\u0301')]],
  ['joined letters', '\u0628'.repeat(99_999)],
  ['clearings', '\u001bc'.repeat(100_000)],
])('the end of thousands of %s shows at once', async (_, output) => {
  const { terminal } = openTerminal();
  const writer = new TerminalWriter(terminal);
  const start = performance.now();
  for (const piece of [output].flat()) writer.write(piece);
  writer.write('\r\nend');
  const lastLine = () => {
    const { baseY, cursorY } = terminal.buffer.active;
    return terminal.buffer.active.getLine(baseY + cursorY)?.translateToString(true);
  };
  await expect.poll(lastLine).toBe('end');
  await new Promise(requestAnimationFrame);
  expect(performance.now() - start).toBeLessThan(5000); // otherwise: half a minute, or for ever
});

test('thousands of lines that a program draws by repeating a letter are all there', async () => {
  const { terminal, write } = openTerminal({ cols: 200, scrollback: 5000 });
  await write('+-\u001b[196b+\r\n'.repeat(2000));
  const lines = Array.from({ length: 2000 }, (_, index) =>
    terminal.buffer.active.getLine(index)?.translateToString(true),
  );
  expect(new Set(lines)).toEqual(new Set([`+${'-'.repeat(197)}+`]));
});
