import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { attempt, git, makeFolder, run } from '../fixtures';

test('tells of commits by their ids, with the message as it was recorded', async () => {
  const folder = await makeFolder();
  git(folder, 'init', '--initial-branch=main');
  const messages = ['Subject\non two lines\n\nBody\n\n\n', `Long\n\n${'ä'.repeat(40_000)}`];
  for (const message of messages) {
    await writeFile(join(folder, 'message'), message);
    git(folder, 'commit', '--allow-empty', '--cleanup=verbatim', '--file=message', '--date=2020-01-02T03:04:05+0530');
  }
  const [long = '', short = ''] = git(folder, 'rev-list', 'main').split('\n');
  const answer = await run('git.commit_info:1', folder, {
    path: '.',
    oids: [short, long.slice(0, 10), 'main', 'ffff'],
  });
  expect(answer).toMatchObject({
    commits: [
      {
        oid: short,
        parents: [],
        author_name: 'Ada',
        author_email: 'ada@example.com',
        authored_at: '2020-01-02T03:04:05+05:30',
        subject: 'Subject',
        message: messages[0],
        message_truncated: false,
      },
      { oid: long, parents: [short], subject: 'Long', message_truncated: true },
    ],
    unknown: ['main', 'ffff'],
    omitted: [],
  });
  const [, cut] = answer.commits as { message: string }[];
  expect(messages[1]?.startsWith(cut?.message ?? '-')).toBe(true);

  for (const oids of [[], Array.from({ length: 201 }, () => short)]) {
    const outcome = await attempt('git.commit_info:1', folder, { path: '.', oids });
    expect(outcome).toMatchObject({ error: { code: 'invalid_input' } });
  }
});
