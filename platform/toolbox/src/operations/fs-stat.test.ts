import { chmod, stat, symlink } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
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
  expect(await examine(folder, 'link', true)).toMatchObject({ file_type: 'file', is_symlink: true, sniff: pdf });
  const noFile = { read_token: null, sniff: null };
  expect(await examine(folder, 'folder', true)).toMatchObject({ file_type: 'directory', ...noFile });
  expect(await examine(folder, '/dev/null', true)).toMatchObject({ file_type: 'other', ...noFile });
  for (const path of ['missing', 'lost', 'file/below'])
    expect(await examine(folder, path)).toEqual({ variant: 'not_found' });
});

test('tells where links lead below a folder, when asked', async () => {
  const outside = await makeFolder({ key: '' });
  const folder = await makeFolder({ 'docs/plain': '' });
  const home = join(outside, 'home');
  const links = [
    ['docs/changes', join(outside, 'key')],
    ['docs/notes', join(outside, 'new/start')],
    ['docs/again', 'notes'],
    ['docs/out', outside],
    ['docs/circle', 'circle'],
    ['docs/chosen', join(outside, 'chosen')],
  ];
  for (const [link = '', target = ''] of links) await symlink(target, join(folder, link));
  await symlink(folder, home);
  vi.stubEnv('HOME', home);
  onTestFinished(() => void vi.unstubAllEnvs());
  const leadsTo = async (path: string, links_below = folder) =>
    (await run('fs.stat:3', folder, { path, links_below })).real_path;
  for (const path of ['docs/plain', 'docs/missing/file', 'docs/circle', '~', '~/docs/plain', '~/missing'])
    expect(await leadsTo(path), path).toBeUndefined();
  expect(await leadsTo('docs/changes')).toBe(join(outside, 'key'));
  expect(await leadsTo('~/docs/changes')).toBe(join(outside, 'key'));
  expect(await leadsTo('docs/notes')).toBe(join(outside, 'new/start'));
  expect(await leadsTo('docs/again')).toBe(join(outside, 'new/start'));
  expect(await leadsTo('docs/out/new/file')).toBe(join(outside, 'new/file'));
  expect(await leadsTo('docs/chosen/a')).toBe(join(outside, 'chosen/a'));
  expect(await leadsTo('docs/chosen/a', 'docs/chosen')).toBeUndefined();
  expect(await examine(folder, 'docs/changes')).not.toHaveProperty('real_path');
});

test('describes a file that it must not open', async () => {
  const folder = await makeFolder({ file: 'four' });
  await chmod(join(folder, 'file'), 0o000);
  await asOrdinaryUser(async () => {
    expect(await examine(folder, 'file', true)).toMatchObject({ size_bytes: 4, sniff: null });
  });
});
