import { expect, test } from 'vitest';
import { attempt } from './fixtures';

test.runIf(process.platform === 'linux').each([
  ['fs.mkdir:1', { path: '/proc/new' }, 'A file or folder that this needs is missing.'],
  ['fs.mkdir:1', { path: '/proc/new/inner' }, 'A file or folder that this needs is missing.'],
  ['proc.bash:2', { command: `true ${'x'.repeat(200_000)}` }, 'This is too long for one command.'],
  ['fs.read:3', { path: '/proc/self/mem' }, 'The system could not do this: i/o error.'],
])('%s says in plain words what the system could not do', async (operation, input, message) => {
  expect(await attempt(operation, '/', input)).toEqual({ error: { code: 'refused', message } });
});
