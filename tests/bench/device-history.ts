import { execFileSync } from 'node:child_process';
import type { BenchRow } from './bench-row';
import { compareWithCommand } from './system-command';
import { withTemporaryFolder } from './temporary-folder';

const COMMITS = 50_000;

/** Measures the request for a long history on this machine, as the history screen makes it. */
export default async function deviceHistory(): Promise<BenchRow[]> {
  return withTemporaryFolder(async (workdir) => {
    execFileSync('git', ['init', '--quiet', '--initial-branch=main'], { cwd: workdir });
    execFileSync('git', ['fast-import', '--quiet'], { cwd: workdir, input: makeHistory() });
    const page = { operation: 'git.log_page', version: 2, workdir, input: { path: '.', limit: 50 } };
    return [compareWithCommand('first 50 of 50 000 commits', page, ['git', 'log', '-50'])];
  });
}

/** Makes a history in which every ten commits have a branch of four, merged into the last. A hundred branches stay. */
function makeHistory(): string {
  const commits: string[] = [];
  for (let mark = 1; mark <= COMMITS; mark++) {
    const step = mark % 10;
    const onBranch = step >= 2 && step <= 5;
    const parent = step === 6 ? mark - 5 : mark - 1;
    commits.push(
      `commit refs/heads/${onBranch ? `topic-${Math.floor(mark / 10) % 100}` : 'main'}`,
      `mark :${mark}`,
      `committer Ada <ada@example.com> ${1_500_000_000 + mark * 60} +0100`,
      `data <<END\nCommit ${mark}\n\nWhat it changes, and why.\nEND`,
      ...(parent > 0 ? [`from :${parent}`] : []),
      ...(step === 0 ? [`merge :${mark - 5}`] : []),
    );
  }
  return `${commits.join('\n')}\n`;
}
