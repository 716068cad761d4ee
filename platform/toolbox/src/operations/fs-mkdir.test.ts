import { join } from 'node:path';
import { expect, test } from 'vitest';
import { attempt, makeFolder, run } from '../fixtures';

test('makes a folder once, with those that it lies in', async () => {
  const folder = await makeFolder({ file: '' });
  const make = (path: string) => run('fs.mkdir:1', folder, { path });
  const answers = await Promise.all([make('a/b/c'), make('a/b/c'), make('a/b/c/')]);
  expect(answers.filter(({ variant }) => variant === 'created')).toEqual([
    { variant: 'created', path: join(folder, 'a/b/c') },
  ]);
  for (const path of ['a', 'file', '.', '/']) expect(await make(path), path).toEqual({ variant: 'already_exists' });
  const message = `"${join(folder, 'file')}" is not a folder.`;
  expect(await attempt('fs.mkdir:1', folder, { path: 'file/below' })).toEqual({ error: { code: 'refused', message } });
});
