import { chmod, stat, symlink } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { asOrdinaryUser, makeFolder, run } from '../fixtures';

const examine = (folder: string, path: string, sniff?: boolean) => run('fs.stat:3', folder, { path, sniff });

test('describes what is at a path', async () => {
  const folder = await makeFolder({ file: 'four', 'folder/pdf': '%PDF-1.4\n' });
  await symlink('folder/pdf', join(folder, 'link'));
  await symlink('nowhere', join(folder, 'lost'));
  const { mtimeNs } = await stat(join(folder, 'file'), { bigint: true });
  const file = {
    variant: 'stat',
    path: join(folder, 'file'),
    file_type: 'file',
    is_symlink: false,
    size_bytes: 4,
    mtime_ns: Number(mtimeNs),
    read_token: (await run('fs.read:3', folder, { path: 'file' })).read_token,
    sniff: null,
  };
  expect(await examine(folder, 'file')).toEqual(file);
  expect(await examine(folder, 'file', true)).toEqual({ ...file, sniff: { kind: 'text', mime_guess: null } });
  const pdf = { kind: 'binary', mime_guess: 'application/pdf' };
  expect(await examine(folder, 'link', true)).toMatchObject({
    path: join(folder, 'folder/pdf'),
    file_type: 'file',
    is_symlink: true,
    sniff: pdf,
  });
  const noFile = { read_token: null, sniff: null };
  expect(await examine(folder, 'folder', true)).toMatchObject({ file_type: 'directory', ...noFile });
  expect(await examine(folder, '/dev/null', true)).toMatchObject({ file_type: 'other', ...noFile });
  for (const path of ['missing', 'lost', 'file/below'])
    expect(await examine(folder, path)).toEqual({ variant: 'not_found' });
});

test('describes a file that it must not open', async () => {
  const folder = await makeFolder({ file: 'four' });
  await chmod(join(folder, 'file'), 0o000);
  await asOrdinaryUser(async () => {
    expect(await examine(folder, 'file', true)).toMatchObject({ size_bytes: 4, sniff: null });
  });
});
