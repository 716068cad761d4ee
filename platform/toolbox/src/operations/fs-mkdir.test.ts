import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { attempt, makeFolder, run } from '../fixtures';

test('makes a folder once, with those that it lies in', async () => {
  const folder = await makeFolder({ file: '' });
  const make = (path: string) => run('fs.mkdir:1', folder, { path });
  const created = { variant: 'created', path: join(folder, 'a/b/c') };
  expect(await make('a/b/c')).toEqual(created);
  expect(await make('a/b/c')).toEqual(created); // a browser repeats its request after a broken connection
  await writeFile(join(folder, 'a/b/c/file'), '');
  expect(await make('a/b/c')).toEqual({ variant: 'already_exists' });
  for (const path of ['a', 'file', '.', '/']) expect(await make(path), path).toEqual({ variant: 'already_exists' });
  const message = `"${join(folder, 'file')}" is not a folder.`;
  expect(await attempt('fs.mkdir:1', folder, { path: 'file/below' })).toEqual({ error: { code: 'refused', message } });
});
