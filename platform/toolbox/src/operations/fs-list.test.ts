import { execFileSync } from 'node:child_process';
import { writeFileSync } from 'node:fs';
import { chmod, mkdir, rm, symlink, writeFile } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';
import { expect, test } from 'vitest';
import { asOrdinaryUser, attempt, git, makeFolder, run } from '../fixtures';

interface Page {
  variant: string;
  entries: { path: string; is_symlink: boolean; file_type: string | null; size_bytes: number | null }[];
  next_cursor: string | null;
}

const list = (workdir: string, input: object = {}) => run<Page>('fs.list:2', workdir, { path: '.', ...input });
const paths = async (workdir: string, input?: object) => (await list(workdir, input)).entries.map(({ path }) => path);

test('finds what the options ask for', async () => {
  const folder = await makeFolder({ 'b.txt': '', 'a/c.txt': '', 'a/d/e.md': '', '.config/x.txt': '', 'a-b': '' });
  const cases: [input: object, expected: string[]][] = [
    [{}, ['a', 'a/c.txt', 'a/d', 'a/d/e.md', 'a-b', 'b.txt']],
    [{ recursive: false }, ['a', 'a-b', 'b.txt']],
    [{ recursive: false, include_hidden: true }, ['.config', 'a', 'a-b', 'b.txt']],
    [{ pattern: '*.[mt][dx]*' }, ['a/c.txt', 'a/d/e.md', 'b.txt']],
    [{ pattern: 'a' }, ['a']],
    [{ path: 'a', recursive: false }, ['a/c.txt', 'a/d']],
  ];
  for (const [input, expected] of cases) expect(await paths(folder, input), JSON.stringify(input)).toEqual(expected);
  const outside = await paths(join(folder, 'a'), { path: '..', recursive: false });
  expect(outside).toEqual([join(folder, 'a'), join(folder, 'a-b'), join(folder, 'b.txt')]);
});

test('describes files, folders and links, and follows no link further', async () => {
  const folder = await makeFolder({ 'file.txt': 'four', 'folder/inner': '' });
  await symlink('folder', join(folder, 'link'));
  await symlink('.', join(folder, 'folder/circle'));
  await symlink('nowhere', join(folder, 'lost'));
  await symlink('self', join(folder, 'self'));
  const { entries } = await list(folder);
  const time = expect.any(Number);
  const gone = { is_symlink: true, file_type: null, mtime_ns: null, size_bytes: null };
  expect(entries).toEqual([
    { path: 'file.txt', is_symlink: false, file_type: 'file', mtime_ns: time, size_bytes: 4 },
    { path: 'folder', is_symlink: false, file_type: 'directory', mtime_ns: time, size_bytes: time },
    { path: 'folder/circle', is_symlink: true, file_type: 'directory', mtime_ns: time, size_bytes: time },
    { path: 'folder/inner', is_symlink: false, file_type: 'file', mtime_ns: time, size_bytes: 0 },
    { path: 'link', is_symlink: true, file_type: 'directory', mtime_ns: time, size_bytes: time },
    { path: 'lost', ...gone },
    { path: 'self', ...gone },
  ]);
});

test('pages show every entry once, also when the last one is deleted in between', async () => {
  const files = ['a/b/c', 'a/b/d', 'a/e', 'a.x', 'a/b.x/f', 'g', 'é', 'ｆ', '𝒢/h'];
  const folder = await makeFolder(Object.fromEntries(files.map((path) => [path, ''])));
  const whole = await paths(folder);
  for (let size = 1; size <= whole.length; size++) {
    const seen: string[] = [];
    for (let cursor: string | null = null, pages = 0; pages === 0 || cursor; pages++) {
      const page: Page = await list(folder, { max_entries: size, cursor });
      seen.push(...page.entries.map(({ path }) => path));
      cursor = page.next_cursor;
      expect(pages).toBeLessThan(whole.length);
    }
    expect(seen).toEqual(whole);
  }
  const { next_cursor } = await list(folder, { max_entries: 4 });
  await rm(join(folder, next_cursor as string), { recursive: true });
  expect(await paths(folder, { cursor: next_cursor })).toEqual(whole.slice(4));
});

test('leaves out exactly what git ignores', async () => {
  const rules = ['*.log', '!keep.log', '/top', 'deep/**/x', 'only/', 'a?[b-d]', '[!a]z', '\\#odd', 'end\\ ', 'in/*/it'];
  const files = ['1.log', 'keep.log', 'top', 'sub/top', 'deep/x', 'deep/1/2/x', 'deep/1/y', 'only/f', 'sub/only'];
  const more = ['axb', 'axe', 'az', 'bz', '#odd', 'end ', 'in/a/it', 'in/a/b/it', 'sub/2.log', 'sub/local', 'private'];
  const folder = await makeFolder({
    ...Object.fromEntries([...files, ...more].map((path) => [path, ''])),
    '.gitignore': rules.join('\n'),
    'sub/.gitignore': '!2.log\r\nlocal\r\n',
  });
  git(folder, 'init');
  await writeFile(join(folder, '.git/info/exclude'), 'private\n');

  const inSight = async (workdir: string) => {
    const { entries } = await list(workdir, { include_hidden: true });
    const found = entries.filter(({ path, file_type }) => file_type === 'file' && !path.startsWith('.git/'));
    return found.map(({ path }) => path).sort();
  };
  const unignored = git(folder, 'ls-files', '--others', '--exclude-standard', '-z').split('\0').filter(Boolean);
  expect(await inSight(folder)).toEqual(unignored.sort());
  expect(await paths(folder, { path: 'sub', recursive: false })).toEqual(['sub/2.log', 'sub/only', 'sub/top']);

  git(folder, 'add', '.gitignore');
  git(folder, 'commit', '-m', 'Ignore');
  const linked = `${folder}-linked`;
  git(folder, 'worktree', 'add', linked);
  try {
    await writeFile(join(linked, 'private'), '');
    expect(await paths(linked)).toEqual([]);
  } finally {
    await rm(linked, { recursive: true });
  }
});

test('an entry named like the home folder is not mistaken for it', async () => {
  const folder = await makeFolder({ '~/file': 'here', '~x': '' });
  expect(await paths(folder)).toEqual(['./~', './~/file', '~x']);
  expect(await paths(folder, { cursor: './~' })).toEqual(['./~/file', '~x']);
  expect(await run('fs.read:3', folder, { path: './~/file' })).toMatchObject({ content: 'here' });
});

test('says why there is nothing to list', async () => {
  const folder = await makeFolder({ file: '', 'closed/inner': '', open: '' });
  await symlink('loop', join(folder, 'loop'));
  for (const path of ['missing', 'file/below', 'loop'])
    expect(await list(folder, { path })).toEqual({ variant: 'not_found' });
  expect(await list(folder, { path: 'file' })).toEqual({ variant: 'not_a_directory' });

  await chmod(join(folder, 'closed'), 0o300);
  await asOrdinaryUser(async () => {
    expect(await list(folder, { path: 'closed' })).toEqual({ variant: 'permission_denied' });
    expect(await paths(folder)).toEqual(['closed', 'file', 'loop', 'open']);
  });
  await chmod(join(folder, 'closed'), 0o700);
});

test.runIf(process.platform === 'linux')('lists names of any bytes so that they can be opened', async () => {
  const folder = await makeFolder({ 'line\nfeed': 'a', '-rf': 'b', '%41#?': 'c', '\ufffd': 'd' });
  const half = Buffer.from([0x78, 0xc3, 0x2e, 0xe2, 0x82]); // two characters that are cut off
  await mkdir(Buffer.concat([Buffer.from(`${folder}/`), half]));
  await writeFile(Buffer.concat([Buffer.from(`${folder}/`), half, Buffer.from('/é')]), 'e');
  const files = (await list(folder)).entries.filter(({ file_type }) => file_type === 'file');
  const contents = await Promise.all(files.map(({ path }) => run('fs.read:3', folder, { path })));
  expect(contents.map(({ content }) => content).sort()).toEqual(['a', 'b', 'c', 'd', 'e']);
  expect(files.map(({ path }) => JSON.parse(JSON.stringify(path)))).toEqual(files.map(({ path }) => path));
});

test('stops when cancelled, at once or in the middle of a large folder', async () => {
  const folder = await makeFolder();
  for (let count = 0; count < 5000; count++) writeFileSync(join(folder, String(count)), '');
  for (const signal of [AbortSignal.abort(), AbortSignal.timeout(10)]) {
    const outcome = await attempt('fs.list:2', folder, { path: '.' }, signal);
    expect(outcome).toMatchObject({ error: { code: 'cancelled' } });
  }
});

test.runIf(process.platform !== 'win32')('does not wait for ignore files that never end', async () => {
  const folder = await makeFolder({ 'a/file': '', 'b/file': '', 'c/Linux': '' });
  git(folder, 'init');
  execFileSync('mkfifo', [join(folder, 'a/.gitignore')]);
  await symlink('/dev/zero', join(folder, 'b/.gitignore'));
  // It says "Linux", but has no size, like /proc/self/pagemap, which never ends. For git, it is empty.
  await symlink('/proc/sys/kernel/ostype', join(folder, 'c/.gitignore'));
  expect(await paths(folder)).toEqual(['a', 'a/file', 'b', 'b/file', 'c', 'c/Linux']);
});

test('refuses a cursor from elsewhere', async () => {
  const folder = await makeFolder();
  const cursor = join(dirname(folder), `${basename(folder)}-other`);
  expect(await attempt('fs.list:2', folder, { path: '.', cursor })).toMatchObject({ error: { code: 'invalid_input' } });
});
