import { mkdir, readdir, rename, symlink } from 'node:fs/promises';
import { homedir } from 'node:os';
import { basename, join } from 'node:path';
import { expect, test } from 'vitest';
import { attempt, makeFolder, run } from '../fixtures';

const remove = (folder: string, input: object) => run('fs.delete:1', folder, input);

test('deletes what is named, and nothing that a link leads to', async () => {
  const folder = await makeFolder({ file: '', 'full/a/b': '', 'kept/file': '' });
  await mkdir(join(folder, 'empty'));
  for (const path of ['link', 'full/link', 'full/a/link']) await symlink(join(folder, 'kept'), join(folder, path));
  await symlink('nowhere', join(folder, 'lost'));
  const cases: [input: { path: string; recursive?: boolean }, expected: object][] = [
    [{ path: 'full' }, { variant: 'not_empty' }],
    [
      { path: 'full', recursive: true },
      { variant: 'deleted', was_dir: true },
    ],
    [{ path: 'empty' }, { variant: 'deleted', was_dir: true }],
    [
      { path: 'link/', recursive: true },
      { variant: 'deleted', was_dir: false },
    ],
    [{ path: 'lost' }, { variant: 'deleted', was_dir: false }],
    [{ path: 'file' }, { variant: 'deleted', was_dir: false }],
    [{ path: 'file' }, { variant: 'not_found' }],
    [{ path: 'kept/file/below' }, { variant: 'not_found' }],
  ];
  for (const [input, expected] of cases) {
    const path = 'was_dir' in expected ? { path: join(folder, input.path.replace('/', '')) } : {};
    expect(await remove(folder, input), input.path).toEqual({ ...path, ...expected });
  }
  expect(await readdir(folder)).toEqual(['kept']);
  expect(await readdir(join(folder, 'kept'))).toEqual(['file']);
});

test('deletes a file only in the state that the caller knows, if it says so', async () => {
  const folder = await makeFolder({ file: '' });
  const { read_token } = await run('fs.stat:3', folder, { path: 'file' });
  const stale = { variant: 'stale_read', current_token: read_token };
  expect(await remove(folder, { path: 'file', expected_read_token: 'other' })).toEqual(stale);
  expect(await remove(folder, { path: 'file', expected_read_token: read_token })).toMatchObject({ variant: 'deleted' });
});

test.runIf(process.platform === 'linux')('does not call a folder gone that is too deep to delete', async () => {
  const folder = await makeFolder();
  const deep = `/${'n'.repeat(250)}`.repeat(14);
  for (const half of ['upper', 'lower']) await mkdir(join(folder, half, deep), { recursive: true });
  const bottom = join(folder, 'upper', deep, 'lower');
  await rename(join(folder, 'lower'), bottom);
  const outcome = await attempt('fs.delete:1', folder, { path: 'upper', recursive: true });
  expect(outcome).toEqual({ error: { code: 'refused', message: 'The name is too long.' } });
  await rename(bottom, join(folder, 'lower'));
});

test('never takes what all else lies in, unless a working folder is called by its name', async () => {
  const folder = await makeFolder({ 'desk/file': '', 'desk/sub/file': '' });
  const desk = join(folder, 'desk');
  const vital = ['', '.', './', 'sub/..', '..', '../desk/.', '/', '~', '~/.', homedir(), join(homedir(), '..')];
  for (const path of vital) {
    // without "recursive", so that a failing test deletes nothing
    expect(await attempt('fs.delete:1', desk, { path }), path).toMatchObject({ error: { code: 'refused' } });
  }
  expect(await remove(desk, { path: `../${basename(desk)}`, recursive: true })).toMatchObject({ variant: 'deleted' });
  expect(await readdir(folder)).toEqual([]);
});
