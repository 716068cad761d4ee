import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { git, makeFolder, run } from '../fixtures';

const diff = (folder: string, input: object) => run('git.diff:1', folder, { path: '.', ...input });

async function makeRepository(): Promise<{ folder: string; first: string; second: string }> {
  const folder = await makeFolder({ file: 'one\n', moved: 'many\nlines\nto find again\n' });
  git(folder, 'init', '--initial-branch=main');
  git(folder, 'add', '.');
  git(folder, 'commit', '-m', 'First');
  await writeFile(join(folder, 'file'), 'two\n');
  git(folder, 'mv', 'moved', 'here');
  git(folder, 'commit', '--all', '-m', 'Second');
  const [second = '', first = ''] = git(folder, 'rev-list', 'main').split('\n');
  return { folder, first, second };
}

test('shows what a commit changed of its first parent, and the first commit as new files', async () => {
  const { folder, first, second } = await makeRepository();
  expect(await diff(folder, { to: 'main' })).toMatchObject({
    from_oid: first,
    to_oid: second,
    truncated_at: null,
    entries: [
      { path: 'file', orig_path: null, kind: 'modified', additions: 1, patch: expect.stringContaining('-one\n+two\n') },
      // null, but not omitted: there are no changed lines
      { path: 'here', orig_path: 'moved', kind: 'renamed', additions: 0, patch: null, patch_omitted: false },
    ],
  });
  expect(await diff(folder, { to: 'HEAD~1', paths: ['file'] })).toMatchObject({
    from_oid: null,
    entries: [{ path: 'file', kind: 'added', patch: expect.stringContaining('+one\n') }],
  });
  expect(await diff(folder, { from: second.slice(0, 8), to: first, paths: ['*'] })).toMatchObject({
    from_oid: second,
    entries: [],
  });
});

test('names the side that leads to no commit', async () => {
  const { folder } = await makeRepository();
  const unknown = ['missing', '--output=file', '@{upstream}', 'HEAD:file', 'HEAD~1..HEAD', 'HEAD\nHEAD', ''];
  for (const revision of unknown) {
    expect(await diff(folder, { to: revision }), revision).toEqual({ variant: 'unknown_rev', which: 'to' });
    const answer = await diff(folder, { to: 'HEAD', from: revision });
    expect(answer, revision).toEqual({ variant: 'unknown_rev', which: 'from' });
  }
});

test('lists what changed although a partial clone lacks the contents', async () => {
  const { folder } = await makeRepository();
  git(folder, 'config', 'uploadpack.allowFilter', 'true');
  const clone = join(await makeFolder(), 'clone');
  git(folder, 'clone', '--filter=blob:none', `file://${folder}`, clone);
  expect(await diff(clone, { to: 'HEAD' })).toMatchObject({
    entries: [
      { path: 'file', kind: 'modified', additions: null, patch: null, patch_omitted: true },
      { path: 'here', orig_path: 'moved', kind: 'renamed' },
    ],
  });
});
