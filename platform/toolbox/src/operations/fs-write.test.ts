import { chmod, link, readdir, readFile, stat, symlink, unlink, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { asOrdinaryUser, attempt, makeFolder, run } from '../fixtures';

interface Written {
  variant: string;
  path: string;
  bytes: number;
  lines: number;
  read_token: string;
  current_token: string;
}

const write = (folder: string, input: object) => run<Written>('fs.write:1', folder, { path: 'file', ...input });
const tokenOf = async (folder: string, path = 'file') => (await run<Written>('fs.read:3', folder, { path })).read_token;

test('writes what the guard allows', async () => {
  const text = 'eins\r\nzwei\nü';
  const cases: [name: string, before: string | null, input: (token: string) => object, after: string | null][] = [
    ['a new file', null, () => ({}), text],
    ['a new file whose last state is known', null, (token) => ({ expected_read_token: token }), text],
    ['a file that was not read', 'old', () => ({}), null],
    ['a file that need not be read', 'old', () => ({ overwrite_unread: true }), text],
    ['a file that was read', 'old', (token) => ({ expected_read_token: token }), text],
    ['a file of another state', 'old', () => ({ expected_read_token: 'x', overwrite_unread: true }), null],
    ['what the file holds already', text, () => ({ expected_read_token: 'x' }), text],
    ['what a file that was not read holds already', text, () => ({}), text],
    ['an addition of what the file holds already', text, () => ({ expected_read_token: 'x', append: true }), null],
    ['an addition', 'old', (token) => ({ expected_read_token: token, append: true }), `old${text}`],
    ['an addition to what was not read', 'old', () => ({ append: true }), null],
    ['an addition to nothing', null, () => ({ append: true }), text],
  ];
  for (const [name, before, input, after] of cases) {
    const folder = await makeFolder({ file: before ?? 'gone' });
    const token = await tokenOf(folder);
    const file = join(folder, 'file');
    if (before === null) await unlink(file);
    const answer = await write(folder, { content: text, ...input(token) });
    const read_token = await tokenOf(folder);
    const written = { variant: 'written', path: file, bytes: 13, lines: 3, read_token };
    expect(answer, name).toEqual(after === null ? { variant: 'stale_read', current_token: read_token } : written);
    expect(await readFile(file, 'utf8'), name).toBe(after ?? before);
    expect(await readdir(folder), name).toEqual(['file']);
  }
});

test('what is there already is not written over, whatever it is', async () => {
  const folder = await makeFolder({ 'folder/file': 'old' });
  await chmod(join(folder, 'folder/file'), 0o444);
  for (const path of ['folder', 'folder/file']) {
    expect(await write(folder, { path, content: 'new' })).toMatchObject({ variant: 'stale_read' });
  }
});

test('a change of another program is never written over, however short before or after', async () => {
  const folder = await makeFolder({ file: 'state 0' });
  const file = join(folder, 'file');
  let token = await tokenOf(folder);
  for (let round = 1; round < 6; round++) {
    await writeFile(file, `other ${round}`);
    expect(await write(folder, { content: 'mine', expected_read_token: token })).toMatchObject({
      variant: 'stale_read',
    });
    const mine = await write(folder, { content: `state ${round}`, overwrite_unread: true });
    await writeFile(file, `other ${round}`); // the same size, and within the same tick of the clock
    const late = await write(folder, { content: 'mine', expected_read_token: mine.read_token });
    expect(late.variant).toBe('stale_read');
    token = late.current_token;
    expect(token).toBe(await tokenOf(folder));
  }
  expect(await readFile(file, 'utf8')).toBe('other 5');
});

test('of several writes at once only one succeeds', async () => {
  for (const append of [false, true]) {
    const folder = await makeFolder({ file: 'old\n' });
    const expected_read_token = await tokenOf(folder);
    const contents = ['a', 'b', 'c', 'd'];
    const known = contents.map((content) => write(folder, { content, append, expected_read_token }));
    const fresh = contents.map((content) => write(folder, { path: 'deep/new', content, append }));
    for (const [answers, path] of [
      [await Promise.all(known), 'file'],
      [await Promise.all(fresh), 'deep/new'],
    ] as const) {
      expect(answers.map(({ variant }) => variant).sort()).toEqual([
        'stale_read',
        'stale_read',
        'stale_read',
        'written',
      ]);
      const winner = contents[answers.findIndex(({ variant }) => variant === 'written')];
      expect(await readFile(join(folder, path), 'utf8')).toBe(append && path === 'file' ? `old\n${winner}` : winner);
    }
  }
});

test.runIf(process.platform !== 'win32')('keeps what a file is besides its text', async () => {
  const folder = await makeFolder({ 'real/script': 'old', 'other/nothing': '' });
  const script = join(folder, 'real/script');
  await chmod(script, 0o751);
  await link(script, join(folder, 'backup'));
  await symlink('real', join(folder, 'folder'));
  await symlink('../folder/script', join(folder, 'other/link'));
  await symlink('../real/new', join(folder, 'other/dangling'));
  const before = await stat(script);
  const content = 'new';
  await write(folder, { path: 'other/link', content, expected_read_token: await tokenOf(folder, 'other/link') });
  await write(folder, { path: 'other/dangling', content });
  const { mode, uid, gid } = await stat(script);
  expect({ mode, uid, gid }).toEqual({ mode: before.mode, uid: before.uid, gid: before.gid });
  expect(await readFile(script, 'utf8')).toBe('new');
  expect(await readFile(join(folder, 'real/new'), 'utf8')).toBe('new');
  expect(await readFile(join(folder, 'backup'), 'utf8')).toBe('old');
  expect(await readdir(join(folder, 'other'))).toEqual(['dangling', 'link', 'nothing']);
});

test.runIf(process.getuid?.() === 0)('writes over a file that nothing can take the place of', async () => {
  const folder = await makeFolder({ 'closed/file': 'a longer old text', 'open/file': 'old' });
  await chmod(join(folder, 'open'), 0o777);
  for (const path of ['closed/file', 'open/file']) await chmod(join(folder, path), 0o666);
  // This user may write to both files, but owns neither.
  await asOrdinaryUser(async () => {
    for (const path of ['closed/file', 'open/file']) {
      const before = await stat(join(folder, path));
      for (const content of ['new', 'new and longer than before']) {
        const guarded = { path, content, expected_read_token: await tokenOf(folder, path) };
        expect(await write(folder, guarded), path).toMatchObject({ variant: 'written' });
        expect(await readFile(join(folder, path), 'utf8'), path).toBe(content);
        const late = { ...guarded, content: 'late' };
        expect(await write(folder, late), path).toMatchObject({ variant: 'stale_read' });
      }
      const { ino, uid, gid } = await stat(join(folder, path));
      expect({ ino, uid, gid }, path).toEqual({ ino: before.ino, uid: before.uid, gid: before.gid });
    }
  });
  expect(await readdir(join(folder, 'open'))).toEqual(['file']);
});

test('says why it cannot write, and leaves all as it was', async () => {
  const folder = await makeFolder({ file: 'old', 'closed/file': 'old', 'open/file': 'old' });
  await chmod(join(folder, 'file'), 0o444);
  await chmod(join(folder, 'closed/file'), 0o666);
  await chmod(join(folder, 'closed'), 0o555);
  await chmod(join(folder, 'open'), 0o777);
  await symlink('circle', join(folder, 'circle'));
  const cases: [path: string, message: string][] = [
    ['file', '"file" is read-only.'],
    ['closed/new', `The folder "${join(folder, 'closed')}" is read-only.`],
    ['open', '"open" is not a file.'],
    ['open/file/below', `"${join(folder, 'open/file')}" is not a folder.`],
    ['open/file/far/below', `"${join(folder, 'open/file')}" is not a folder.`],
    ['circle', '"circle" is a link that leads in a circle.'],
    [`open/${'x'.repeat(300)}`, 'The name is too long.'],
  ];
  await asOrdinaryUser(async () => {
    for (const [path, message] of cases) {
      const outcome = await attempt('fs.write:1', folder, { path, content: 'new', overwrite_unread: true });
      expect(outcome, path).toEqual({ error: { code: 'refused', message } });
    }
  });
  for (const path of ['file', 'closed/file', 'open/file'])
    expect(await readFile(join(folder, path), 'utf8')).toBe('old');
  expect(await readdir(join(folder, 'closed'))).toEqual(['file']);
  await chmod(join(folder, 'closed'), 0o755);
});
