import { Terminal } from '@xterm/xterm';
import { expect, onTestFinished, test } from 'vitest';
import { keepReadable } from './keep-readable';

test('a program takes neither the mouse nor the colours', async () => {
  const terminal = new Terminal({ theme: { red: '#aa0000' } });
  onTestFinished(() => terminal.dispose());
  keepReadable(terminal);
  terminal.open(document.body.appendChild(document.createElement('div')));
  const write = (text: string) => new Promise<void>((resolve) => terminal.write(text, resolve));
  await write('\u001b[?1000;1006h\u001b]4;1;#00bb00\u0007\u001b]11;#00bb00\u0007\u001b[?2004h\u001b[31mred');
  expect(terminal.modes).toMatchObject({ mouseTrackingMode: 'none', bracketedPasteMode: true });
  const text = () => [...document.querySelectorAll('.xterm-rows span')].find((span) => span.textContent === 'red');
  await expect.poll(() => text() && getComputedStyle(text() as Element).color).toBe('rgb(170, 0, 0)');
});
