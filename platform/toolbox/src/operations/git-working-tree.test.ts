import { lstatSync, readdirSync, readFileSync, readlinkSync } from 'node:fs';
import { chmod, mkdir, rename, rm, symlink, truncate, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { git, makeFolder, run } from '../fixtures';

interface Entry {
  path: string;
  orig_path: string | null;
  staged: string | null;
  unstaged: string | null;
  binary: boolean;
  additions: number | null;
  deletions: number | null;
  patch: string | null;
  patch_omitted: boolean;
}

const read = (folder: string, input: object = {}) =>
  run<{ entries: Entry[]; head_oid: string | null }>('git.working_tree:1', folder, { path: '.', ...input });

async function makeRepository(files: Record<string, string | Buffer>): Promise<string> {
  const folder = await makeFolder(files);
  git(folder, 'init', '--initial-branch=main');
  git(folder, 'add', '.');
  git(folder, 'commit', '-m', 'First');
  return folder;
}

/** Returns what git would store of a folder: contents, links, and which files are executable. */
function filesIn(folder: string): Record<string, string> {
  const names = readdirSync(folder, { recursive: true, encoding: 'utf8' }).filter((name) => !/^\.git(\/|$)/.test(name));
  return Object.fromEntries(
    names.sort().flatMap((name) => {
      const path = join(folder, name);
      const stats = lstatSync(path);
      if (stats.isDirectory()) return [];
      if (stats.isSymbolicLink()) return [[name, `-> ${readlinkSync(path)}`]];
      return [[name, `${stats.mode & 0o100 ? 'runs' : 'text'} ${readFileSync(path, 'utf8')}`]];
    }),
  );
}

const LONG = 'many\nlines\nthat\nare\nfound\nagain\n';

/** Makes all kinds of changes: in the index, in the files, and in both. */
async function changeEverything(folder: string) {
  const at = (name: string) => join(folder, name);
  await writeFile(at('edited'), 'one\n2\nthree');
  await writeFile(at('both'), 'staged\n');
  git(folder, 'add', 'both');
  await writeFile(at('both'), 'staged\nand more\n');
  await writeFile(at('taken back'), 'changed\n');
  git(folder, 'add', 'taken back');
  await writeFile(at('taken back'), 'as it was\n');
  await writeFile(at('touched'), 'same\n');
  await chmod(at('runs'), 0o755);
  await rm(at('becomes a link'));
  await symlink('edited', at('becomes a link'));
  await rm(at('gone'));
  git(folder, 'mv', 'moved', 'moved to "ä"\there');
  git(folder, 'mv', 'moved and edited', 'sub/new');
  await writeFile(at('sub/new'), `${LONG}and one more\n`);
  git(folder, 'mv', 'replaced', 'sub/replacement');
  await writeFile(at('replaced'), 'another file\n');
  await rename(at('moved by hand'), at('unknown to git'));
  git(folder, 'rm', '--cached', 'let go');
  await writeFile(at('announced'), 'soon\n');
  git(folder, 'add', '--intent-to-add', 'announced');
  await writeFile(at('-x'), '+++ b/plus\n--- a/minus\n');
  await writeFile(at('diff --git a b'), '@@ -1 +1 @@\n');
  await writeFile(at('empty'), '');
}

const ORIGINAL = {
  edited: 'one\ntwo\nthree\n',
  both: 'first\n',
  'taken back': 'as it was\n',
  touched: 'same\n',
  runs: '#!/bin/sh\n',
  'becomes a link': 'text\n',
  gone: 'gone\n',
  moved: `${LONG}1\n`,
  'moved and edited': LONG,
  replaced: `${LONG}2\n`,
  'moved by hand': `${LONG}3\n`,
  'let go': 'kept\n',
  'sub/same': 'same\n',
};

test('tells what changed where, with patches that make one tree from the other', async () => {
  const folder = await makeRepository(ORIGINAL);
  const clone = join(await makeFolder(), 'clone');
  git(folder, 'clone', folder, clone);
  await changeEverything(folder);
  git(folder, 'config', 'core.splitIndex', 'true');
  const inGit = () => [readdirSync(join(folder, '.git')), readFileSync(join(folder, '.git/index'), 'latin1')];
  const before = inGit();
  const { entries } = await read(folder);
  expect(inGit()).toEqual(before);

  const kinds = entries.map(({ path, orig_path, staged, unstaged, additions, deletions }) =>
    [path, orig_path ?? '', staged ?? '', unstaged ?? '', `+${additions} -${deletions}`].join('|'),
  );
  expect(kinds.toSorted()).toEqual(
    [
      '-x|||untracked|+2 -0',
      'announced|||added|+1 -0',
      'becomes a link|||type_changed|+1 -1',
      'both||modified|modified|+2 -1',
      'diff --git a b|||untracked|+1 -0',
      'edited|||modified|+2 -2',
      'empty|||untracked|+0 -0',
      'gone|||deleted|+0 -1',
      'let go||deleted|untracked|+1 -1',
      'moved by hand|||deleted|+0 -7',
      'moved to "ä"\there|moved|renamed||+0 -0',
      'replaced|||untracked|+1 -0',
      'runs|||modified|+0 -0',
      'sub/new|moved and edited|renamed|modified|+1 -0',
      'sub/replacement|replaced|renamed||+0 -0',
      'taken back||modified|modified|+0 -0',
      'unknown to git|||untracked|+7 -0',
    ].toSorted(),
  );

  const patch = join(await makeFolder(), 'patch');
  await writeFile(patch, entries.map((entry) => entry.patch ?? '').join(''));
  git(clone, 'apply', patch);
  expect(filesIn(clone)).toEqual(filesIn(folder));
});

test('says the same whatever the user has set', async () => {
  const folder = await makeRepository(ORIGINAL);
  git(folder, 'commit', '--allow-empty', '-m', 'Grüße');
  await changeEverything(folder);
  const ask = async () => [
    await read(folder),
    await run('git.log_page:2', folder, { path: '.' }),
    await run('git.diff:1', folder, { path: '.', to: 'HEAD~1' }),
  ];
  const expected = await ask();
  const settings = `
    [diff]
      noprefix = true
      mnemonicPrefix = true
      external = false
      algorithm = patience
      renames = false
      context = 0
      orderFile = ${join(folder, 'edited')}
      suppressBlankEmpty = true
      relative = true
      ignoreSubmodules = all
    [color]
      ui = always
    [status]
      renames = false
      showUntrackedFiles = no
    [log]
      showSignature = true
      date = relative
      excludeDecoration = refs/heads/*
    [i18n]
      logOutputEncoding = latin1`;
  const before = process.env.GIT_CONFIG_GLOBAL;
  process.env.GIT_CONFIG_GLOBAL = join(await makeFolder({ settings }), 'settings');
  try {
    expect(await ask()).toEqual(expected);
  } finally {
    process.env.GIT_CONFIG_GLOBAL = before;
  }
});

test('keeps patches within the budget, and gives the others when asked for them', async () => {
  const folder = await makeRepository({ a: 'a\n', b: 'b\n', c: 'c\n' });
  for (const name of ['a', 'b', 'c']) await writeFile(join(folder, name), name === 'b' ? 'ä'.repeat(500) : 'new\n');
  const { entries } = await read(folder);
  const [a = 0, b = 0, c = 0] = entries.map((entry) => Buffer.byteLength(entry.patch ?? ''));
  const cases: [budget: number, omitted: string][] = [
    [0, 'abc'],
    [a, 'bc'],
    [a + c, 'b'],
    [a + b + c - 1, 'c'],
    [a + b + c, ''],
  ];
  for (const [patch_budget_bytes, omitted] of cases) {
    const answer = await read(folder, { patch_budget_bytes });
    const expected = entries.map((entry) =>
      omitted.includes(entry.path) ? { ...entry, patch: null, patch_omitted: true } : entry,
    );
    expect(answer.entries, `${patch_budget_bytes}`).toEqual(expected);
  }
  expect((await read(folder, { paths: ['b'] })).entries).toEqual([entries[1]]);
  expect((await read(folder, { paths: [] })).entries).toEqual([]);
});

test('shows conflicts, binary files, large texts and repositories within this one for what they are', async () => {
  const folder = await makeRepository({ file: 'first\n', picture: Buffer.from('\0') });
  git(folder, 'checkout', '-b', 'other');
  await writeFile(join(folder, 'file'), 'theirs\n');
  git(folder, 'commit', '--all', '-m', 'Theirs');
  git(folder, 'checkout', 'main');
  await writeFile(join(folder, 'file'), 'ours\n');
  git(folder, 'commit', '--all', '-m', 'Ours');
  expect(() => git(folder, 'merge', 'other')).toThrow();
  await writeFile(join(folder, 'picture'), '\0\0');
  await writeFile(join(folder, 'log'), 'line\n'.repeat(2000));
  await truncate(join(folder, 'log'), 500_000_000);
  await writeFile(join(folder, 'film'), '\0');
  await truncate(join(folder, 'film'), 500_000_000);
  await mkdir(join(folder, 'inner'));
  git(join(folder, 'inner'), 'init');
  const { entries } = await read(folder);
  expect(Object.fromEntries(entries.map(({ path, ...entry }) => [path, entry]))).toMatchObject({
    file: { staged: null, unstaged: 'unmerged', additions: 4, patch: expect.stringContaining('+<<<<<<< ') },
    picture: { binary: true, additions: null, patch: null, patch_omitted: false },
    log: { binary: false, additions: null, patch: null, patch_omitted: true },
    film: { binary: true, additions: null, patch: null, patch_omitted: false },
    inner: { unstaged: 'untracked', patch: null, patch_omitted: false },
  });
});

test('compares with nothing before the first commit, whatever the ids are made with', async () => {
  for (const format of ['sha1', 'sha256']) {
    const folder = await makeFolder({ staged: '1\n', untracked: '2\n' });
    git(folder, 'init', `--object-format=${format}`);
    git(folder, 'add', 'staged');
    expect(await read(folder), format).toMatchObject({
      head_oid: null,
      entries: [
        { path: 'staged', staged: 'added', additions: 1, patch: expect.stringContaining('+1\n') },
        { path: 'untracked', unstaged: 'untracked', additions: 1, patch: expect.stringContaining('+2\n') },
      ],
    });
  }
});

test('shows what it can where git cannot read a file', async () => {
  const folder = await makeRepository({ a: 'a\n', b: 'b\n', c: 'c\n' });
  const lost = git(folder, 'rev-parse', 'HEAD:b').trim();
  await rm(join(folder, '.git/objects', lost.slice(0, 2), lost.slice(2)));
  for (const name of ['a', 'b', 'c']) await writeFile(join(folder, name), 'new\n');
  expect((await read(folder)).entries).toMatchObject([
    { path: 'a', additions: 1, patch: expect.stringContaining('-a\n+new\n') },
    { path: 'b', additions: null, patch: null, patch_omitted: true },
    { path: 'c', unstaged: 'modified' },
  ]);
});
