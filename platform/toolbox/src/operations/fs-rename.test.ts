import { appendFileSync, existsSync, renameSync } from 'node:fs';
import { lstat, mkdir, mkdtemp, readdir, readFile, readlink, rm, stat, symlink, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { setImmediate as nextTurn } from 'node:timers/promises';
import { expect, onTestFinished, test } from 'vitest';
import { attempt, makeFolder, run } from '../fixtures';

const rename = (folder: string, source: string, destination: string) =>
  run('fs.rename:1', folder, { source, destination });

test('moves files, folders and links to a free name, and to no other', async () => {
  const folder = await makeFolder({ file: 'file', 'full/inner': 'inner', 'other/x': '' });
  await mkdir(join(folder, 'empty'));
  await symlink('nowhere', join(folder, 'link'));
  for (const source of ['file', 'full', 'empty', 'link']) {
    for (const taken of ['file', 'full', 'empty', 'link', 'other', 'other/x']) {
      expect(await rename(folder, source, taken), `${source} ${taken}`).toEqual({ variant: 'destination_exists' });
    }
    const free = join(folder, 'other', source);
    const renamed = { variant: 'renamed', source: join(folder, source), destination: free };
    expect(await rename(folder, source, free)).toEqual(renamed);
    expect(await rename(folder, source, 'free')).toEqual({ variant: 'not_found' });
    await rename(folder, free, source);
  }
  expect(await readdir(folder)).toEqual(['empty', 'file', 'full', 'link', 'other']);
  expect(await readFile(join(folder, 'full/inner'), 'utf8')).toBe('inner');
  expect(await readlink(join(folder, 'link'))).toBe('nowhere');
});

test('a request that comes again once it was carried out is answered as before', async () => {
  const folder = await makeFolder({ a: 'a', b: 'b', 'folder/file': '' });
  for (const source of ['a', 'folder']) {
    const renamed = { variant: 'renamed', source: join(folder, source), destination: join(folder, 'new') };
    expect(await rename(folder, source, 'new')).toEqual(renamed);
    expect(await rename(folder, source, 'new')).toEqual(renamed);
    expect(await rename(folder, source, 'b')).toEqual({ variant: 'not_found' });
    await mkdir(join(folder, source));
    expect(await rename(folder, source, 'new')).toEqual({ variant: 'destination_exists' });
    await rm(join(folder, source), { recursive: true });
    await rm(join(folder, 'new'), { recursive: true });
    await writeFile(join(folder, 'new'), 'of another program');
    expect(await rename(folder, source, 'new')).toEqual({ variant: 'not_found' });
    await rm(join(folder, 'new'));
  }
});

test('of several that move to one name at once only one succeeds', async () => {
  const sources = ['a', 'b', 'c', 'd'];
  for (const make of [(path: string) => writeFile(path, path), mkdir]) {
    const folder = await makeFolder();
    for (const source of sources) await make(join(folder, source));
    const answers = await Promise.all(sources.map((source) => rename(folder, source, 'name')));
    expect(answers.filter(({ variant }) => variant === 'renamed')).toHaveLength(1);
    expect(await readdir(folder)).toHaveLength(sources.length);
  }
});

test('a file that is saved while it moves loses nothing', async () => {
  for (let round = 0; round < 20; round++) {
    const folder = await makeFolder({ file: 'old', saved: 'new' });
    const renaming = rename(folder, 'file', 'moved');
    while (!existsSync(join(folder, 'moved'))) await nextTurn();
    renameSync(join(folder, 'saved'), join(folder, 'file')); // many programs save like this
    await renaming;
    expect(await readFile(join(folder, 'file'), 'utf8')).toBe('new');
  }
});

test('refuses what cannot be, and what an empty path would take along', async () => {
  const folder = await makeFolder({ 'folder/inner/file': '' });
  await symlink('folder/inner', join(folder, 'way-in'));
  const cases: [source: string, destination: string, message: string][] = [
    ['folder', 'folder/inner/folder', 'A folder cannot be moved into itself.'],
    ['folder', 'way-in/folder', 'A folder cannot be moved into itself.'],
    ['folder', 'missing/folder', `There is no folder "${join(folder, 'missing')}".`],
    ['', '../other', `"${folder}" must stay where it is.`],
    ['folder/..', '../other', `"${folder}" must stay where it is.`],
  ];
  for (const [source, destination, message] of cases) {
    const outcome = await attempt('fs.rename:1', folder, { source, destination });
    expect(outcome, source).toEqual({ error: { code: 'refused', message } });
  }
  expect(await readdir(join(folder, 'folder/inner'))).toEqual(['file']);
});

const otherDisk = '/dev/shm';
const hasOtherDisk = (await lstat(otherDisk).catch(() => null))?.isDirectory();

async function makeFolderThere(): Promise<string> {
  const there = await mkdtemp(join(otherDisk, 'vorn-toolbox-'));
  onTestFinished(() => rm(there, { recursive: true }));
  return there;
}

test.runIf(hasOtherDisk)('a folder that changes while it moves to another disk stays', async () => {
  const folder = await makeFolder({ 'tree/inner/log': '' });
  const there = await makeFolderThere();
  const writing = setInterval(() => appendFileSync(join(folder, 'tree/inner/log'), 'more\n'), 1);
  const outcome = await attempt('fs.rename:1', folder, { source: 'tree', destination: join(there, 'tree') });
  clearInterval(writing);
  const message = 'It was changed while it was being moved. Try again.';
  expect(outcome).toEqual({ error: { code: 'refused', message } });
  expect(await readdir(there)).toEqual([]);
});

test.runIf(hasOtherDisk)('moves to another disk, where it replaces nothing either', async () => {
  const folder = await makeFolder({ 'tree/file': 'text', 'tree/.hidden': '' });
  await symlink('file', join(folder, 'tree/link'));
  const there = await makeFolderThere();
  const { mtimeMs } = await stat(join(folder, 'tree/file'));
  expect(await rename(folder, 'tree', there)).toEqual({ variant: 'destination_exists' });
  expect(await rename(folder, 'tree', `${there}/moved`)).toMatchObject({ variant: 'renamed' });
  expect(await readdir(folder)).toEqual([]);
  expect(await readdir(there)).toEqual(['moved']);
  expect(await readdir(join(there, 'moved'))).toEqual(['.hidden', 'file', 'link']);
  expect(await readlink(join(there, 'moved/link'))).toBe('file');
  expect((await stat(join(there, 'moved/file'))).mtimeMs).toBe(mtimeMs);
});

test('does everything with a file of any name', async () => {
  const half = process.platform === 'linux' ? ['\udcc3half', 'two\udce2\udc82'] : [];
  for (const name of ['line\nfeed', '-rf', '%41#?', '~', ...half]) {
    const folder = await makeFolder();
    const path = name === '~' ? './~' : name;
    await run('fs.mkdir:1', folder, { path });
    const inner = `${path}/${name}`;
    expect(await run('fs.write:1', folder, { path: inner, content: 'text' })).toMatchObject({ variant: 'written' });
    expect(await run('fs.list:2', folder, { path: '.' })).toMatchObject({ entries: [{ path }, { path: inner }] });
    const search = { path: '.', pattern: name, max_entries: 9 };
    expect(await run('fs.search:1', folder, search)).toMatchObject({ entries: [{ path }, { path: inner }] });
    expect(await run('fs.stat:3', folder, { path: inner })).toMatchObject({ variant: 'stat', size_bytes: 4 });
    expect(await rename(folder, inner, `${path}/x${name}`)).toMatchObject({ variant: 'renamed' });
    expect(await run('fs.read:3', folder, { path: `${path}/x${name}` })).toMatchObject({ content: 'text' });
    expect(await rename(folder, path, `x${name}`)).toMatchObject({ variant: 'renamed' });
    await run('fs.delete:1', folder, { path: `x${name}`, recursive: true });
    expect(await readdir(folder), JSON.stringify(name)).toEqual([]);
  }
});
