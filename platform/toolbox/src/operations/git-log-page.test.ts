import { execFileSync } from 'node:child_process';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { git, makeFolder, run } from '../fixtures';

interface Page {
  variant: string;
  commits: { oid: string; parents: string[]; subject: string; refs: { name: string; kind: string }[] }[];
  next_cursor: string | null;
  tips: { name: string; oid: string }[] | null;
}

const readPage = (folder: string, input: object = {}) => run<Page>('git.log_page:2', folder, { path: '.', ...input });

/** Creates a history. `parents` has the numbers of each commit's parents, and `timeOf` returns the commit's time. */
async function makeHistory(parents: number[][], timeOf: (index: number) => number): Promise<string> {
  const folder = await makeFolder();
  git(folder, 'init', '--initial-branch=main');
  const input = parents.map((marks, index) => {
    const links = marks.map((mark, at) => `${at === 0 ? 'from' : 'merge'} :${mark + 1}\n`).join('');
    const head = `commit refs/heads/main\nmark :${index + 1}\ncommitter Ada <ada@example.com> ${timeOf(index)} +0100`;
    return `${head}\ndata <<END\nCommit ${index}\nEND\n${links}`;
  });
  execFileSync('git', ['fast-import', '--quiet'], { cwd: folder, input: input.join('') });
  return folder;
}

/** Two branches that begin at the first commit, and are merged from time to time. */
const TWO_LINES = Array.from({ length: 150 }, (_, index) => {
  if (index < 2) return index === 0 ? [] : [0];
  return index % 7 === 0 || index === 149 ? [index - 2, index - 1] : [index - 2];
});

test('pages through a history without repeating or losing a commit, whatever happens meanwhile', async () => {
  const folder = await makeHistory(TWO_LINES, () => 1_500_000_000);
  const expected = git(folder, 'rev-list', 'main').trim().split('\n');
  const commits: string[] = [];
  const events = [
    ['commit', '--allow-empty', '-m', 'New'],
    ['checkout', '--detach', 'main~3'],
    ['branch', '-D', 'main'],
    ['gc'],
  ];
  for (let cursor: string | null | undefined; cursor !== null; ) {
    const page = await readPage(folder, { cursor, limit: 40 });
    expect(page.tips === null).toBe(cursor !== undefined);
    commits.push(...page.commits.map(({ oid }) => oid));
    cursor = page.next_cursor;
    git(folder, ...(events.shift() ?? []));
  }
  expect(commits.toSorted()).toEqual(expected.toSorted());
  expect(events).toEqual([]);
});

test('shows children before their parents although clocks differ', async () => {
  const clocks: [name: string, timeOf: (index: number) => number][] = [
    ['one second', () => 1_500_000_000],
    ['clocks that differ', (index) => 1_500_000_000 + index * 10 + (index % 2) * 150],
  ];
  for (const [name, timeOf] of clocks) {
    const { commits } = await readPage(await makeHistory(TWO_LINES, timeOf), { limit: 200 });
    const places = new Map(commits.map(({ oid }, place) => [oid, place]));
    const early = commits.filter((commit, place) => commit.parents.some((parent) => (places.get(parent) ?? 0) < place));
    expect([commits.length, early], name).toEqual([150, []]);
  }
});

test('says that a walk has expired once its commits are gone', async () => {
  const folder = await makeHistory([[], [0], [1]], (index) => 1_500_000_000 + index);
  const { next_cursor: cursor } = await readPage(folder, { limit: 1 });
  git(folder, 'checkout', '--orphan', 'fresh');
  git(folder, 'commit', '--allow-empty', '-m', 'Fresh');
  git(folder, 'branch', '--delete', '--force', 'main');
  expect(await readPage(folder, { cursor })).toMatchObject({ variant: 'page', commits: [{}, {}] });
  git(folder, 'reflog', 'expire', '--expire=now', '--all');
  git(folder, 'gc', '--prune=now');
  expect(await readPage(folder, { cursor })).toEqual({ variant: 'expired_cursor' });
  expect(await readPage(folder, { cursor: '--all' })).toEqual({ variant: 'expired_cursor' });
});

test('begins at the branch, its upstream and the default branch of the remote', async () => {
  const origin = await makeHistory([[], [0]], (index) => 1_500_000_000 + index);
  const folder = join(await makeFolder(), 'clone');
  git(origin, 'branch', 'topic', 'main~1');
  git(origin, 'clone', origin, folder);
  const names = async () => (await readPage(folder)).tips?.map(({ name }) => name);
  expect(await names()).toEqual(['main', 'origin/main']);
  git(folder, 'checkout', 'topic');
  expect(await names()).toEqual(['topic', 'origin/topic', 'origin/main']);
  git(folder, 'checkout', '--no-track', '-b', 'own');
  git(folder, 'tag', 'own', 'main');
  expect(await names()).toEqual(['own', 'origin/main']);
  git(folder, 'checkout', '--detach');
  expect(await names()).toEqual(['HEAD', 'origin/main']);

  const empty = await makeFolder();
  git(empty, 'init');
  expect(await readPage(empty)).toMatchObject({ variant: 'page', commits: [], tips: [], next_cursor: null });
});

test('takes names for refs alone, and tells which refs lead to a commit', async () => {
  const folder = await makeHistory([[], [0]], (index) => 1_500_000_000 + index);
  for (const ref of ['heads/--all', 'heads/a,b', 'tags/main', 'remotes/origin/main', 'stash']) {
    git(folder, 'update-ref', `refs/${ref}`, 'refs/heads/main~1');
  }
  const [first, last] = git(folder, 'rev-list', '--reverse', 'refs/heads/main').trim().split('\n');
  const refs = ['main', '--all', 'missing', 'main~1', ':/Commit', 'refs/tags/main', 'a b', ''];
  const { tips, commits } = await readPage(folder, { refs });
  expect(tips).toEqual([
    { name: 'main', oid: last },
    { name: '--all', oid: first },
  ]);
  expect(commits.map((commit) => commit.refs)).toEqual([
    [
      { name: 'HEAD', kind: 'head' },
      { name: 'main', kind: 'local_branch' },
    ],
    [
      { name: 'main', kind: 'tag' },
      { name: 'origin/main', kind: 'remote_branch' },
      { name: 'a,b', kind: 'local_branch' },
      { name: '--all', kind: 'local_branch' },
    ],
  ]);
  expect(await readPage(folder, { refs: ['missing'] })).toMatchObject({ tips: [], commits: [], next_cursor: null });
});
