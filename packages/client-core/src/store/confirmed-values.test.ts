import { expect, test } from 'vitest';
import { ConfirmedValues } from './confirmed-values';

/** Edits "0" to "1", "2" and so on; `steps` are what the service does with them, or says by itself. */
async function play(editCount: number, steps: string[]) {
  const values = new ConfirmedValues<string>();
  const shown: string[] = ['0'];
  const show = (value: string) => shown.push(value);
  const answers = new Map<string, (value: string | Promise<never>) => void>();
  for (let edit = 1; edit <= editCount; edit += 1) {
    const to = String(edit);
    const send = () => new Promise<string>((resolve) => answers.set(to, resolve));
    values.edit('key', { from: shown.at(-1) ?? '', to, show, send }).catch(() => {});
  }
  for (const step of steps) {
    const [verb = '', value = ''] = step.split(' ');
    if (verb === 'accept') answers.get(value)?.(value);
    else if (verb === 'refuse') answers.get(value)?.(Promise.reject(new Error('refused')));
    else show(values.receive('key', value));
    await new Promise((resolve) => setTimeout(resolve));
  }
  return shown.at(-1);
}

test.each([
  [1, ['refuse 1'], '0'],
  [1, ['accept 1'], '1'],
  [2, ['refuse 1'], '2'],
  [2, ['refuse 1', 'refuse 2'], '0'],
  [2, ['refuse 2', 'refuse 1'], '0'],
  [2, ['accept 1', 'refuse 2'], '1'],
  [2, ['refuse 2', 'accept 1'], '1'],
  [2, ['accept 2', 'accept 1'], '2'],
  [2, ['accept 2', 'refuse 1'], '2'],
  [1, ['push 7'], '1'],
  [1, ['push 7', 'refuse 1'], '7'],
  [1, ['refuse 1', 'push 7'], '7'],
])('%i edits, then %j: shows %s', async (editCount, steps, expected) => {
  expect(await play(editCount, steps)).toBe(expected);
});
