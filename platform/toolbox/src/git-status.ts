import { access } from 'node:fs/promises';
import { join } from 'node:path';
import { readPath, runGit, withoutForeignFilters } from './git';
import { nameFromBytes, onDisk } from './paths';
import { splitRecords } from './split-records';

export type InProgress = 'merge' | 'rebase' | 'cherry_pick' | 'revert' | 'bisect';

/** What git keeps in its folder while an operation waits to be finished; a rebase also leaves traces of the others. */
const TRACES: [trace: string, InProgress][] = [
  ['rebase-merge', 'rebase'],
  ['rebase-apply/rebasing', 'rebase'],
  ['MERGE_HEAD', 'merge'],
  ['CHERRY_PICK_HEAD', 'cherry_pick'],
  ['REVERT_HEAD', 'revert'],
  ['BISECT_LOG', 'bisect'],
];

export interface Upstream {
  name: string;
  ahead: number | null;
  behind: number | null;
}

export interface HeadState {
  branch: string | null;
  head_oid: string | null;
  in_progress: InProgress | null;
  upstream: Upstream | null;
}

/** One changed path; "." stands for no change on that side, as in git's own status. */
export interface StatusEntry {
  kind: 'changed' | 'unmerged' | 'untracked';
  staged: string;
  unstaged: string;
}

/** Reads where HEAD stands and hands over the changed paths of the work tree as git finds them. */
export async function readStatus(
  root: string,
  onEntry: (entry: StatusEntry) => void,
  signal: AbortSignal,
): Promise<HeadState> {
  const headers = new Map<string, string>();
  let renamed = false;
  const records = splitRecords(0, (bytes) => {
    const record = nameFromBytes(bytes);
    if (renamed)
      renamed = false; // this record is only the source of the entry before it
    else if (record.startsWith('# ')) {
      const [, name = '', value = ''] = record.split(/ ([^ ]+) (.*)/s);
      headers.set(name, value);
    } else {
      renamed = record.startsWith('2 ');
      const kind = record.startsWith('?') ? 'untracked' : record.startsWith('u') ? 'unmerged' : 'changed';
      onEntry({ kind, staged: record.charAt(2), unstaged: record.charAt(3) });
    }
  });
  const command = [
    ...(await withoutForeignFilters(root, signal)),
    ...['status', '--porcelain=v2', '--branch', '--ahead-behind', '--untracked-files=all', '-z'],
    '--ignore-submodules=dirty', // their files are not in this index, and their filters would run
  ];
  const [in_progress] = await Promise.all([findInProgress(root, signal), runGit(root, command, records, signal)]);

  const branch = headers.get('branch.head');
  const oid = headers.get('branch.oid');
  const upstream = headers.get('branch.upstream');
  const [, ahead, behind] = /^\+(\d+) -(\d+)$/.exec(headers.get('branch.ab') ?? '') ?? [];
  return {
    branch: branch === undefined || branch === '(detached)' ? null : branch,
    head_oid: oid === undefined || oid === '(initial)' ? null : oid,
    in_progress,
    upstream: upstream === undefined ? null : { name: upstream, ahead: count(ahead), behind: count(behind) },
  };
}

/** An upstream that is gone has no counts. */
const count = (digits: string | undefined) => (digits === undefined ? null : Number(digits));

async function findInProgress(root: string, signal: AbortSignal): Promise<InProgress | null> {
  const folder = await readPath(root, '--absolute-git-dir', signal);
  for (const [trace, operation] of TRACES) {
    const found = await access(onDisk(join(folder, trace))).then(
      () => true,
      () => false,
    );
    if (found) return operation;
  }
  return null;
}
