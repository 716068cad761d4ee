import { StringDecoder } from 'node:string_decoder';
import { runGit } from './git';
import { nameFromBytes } from './paths';
import { splitRecords } from './split-records';

export interface Commit {
  oid: string;
  parents: string[];
  author_name: string;
  author_email: string;
  authored_at: string;
  committed_at: string;
  subject: string;
}

/** Longer messages are cut. */
const MOST_MESSAGE_BYTES = 64 * 1024;

const FIELDS = ['%H', '%P', '%an', '%ae', '%aI', '%cI', '%B'];

export interface LoggedCommit {
  commit: Commit;
  message: string;
  message_truncated: boolean;
  /** The full names of the refs that point to this commit, in git's order. Empty unless they were requested. */
  refs: string[];
}

/** Runs "git log" with these arguments and calls `onCommit` for each commit. */
export async function readCommits(
  root: string,
  args: string[],
  onCommit: (commit: LoggedCommit) => void,
  { withRefs, signal }: { withRefs: boolean; signal: AbortSignal },
): Promise<void> {
  const format = withRefs ? [...FIELDS, '%D'] : FIELDS;
  let fields: Buffer[] = [];
  const records = splitRecords(0, (field) => {
    fields.push(field);
    if (fields.length < format.length) return;
    onCommit(parseCommit(fields));
    fields = [];
  });
  const plainly = ['--encoding=UTF-8', '--no-show-signature', '--no-patch', '--no-color'];
  // Users can hide refs from the log, so they are listed here.
  const decorations = [
    '--decorate=full',
    ...['HEAD', 'refs/heads', 'refs/remotes', 'refs/tags'].map((refs) => `--decorate-refs=${refs}`),
  ];
  const command = [
    'log',
    '-z',
    `--format=tformat:${format.join('%x00')}`,
    ...plainly,
    ...(withRefs ? decorations : []),
  ];
  await runGit(root, [...command, ...args], records, { signal });
}

function parseCommit(fields: Buffer[]): LoggedCommit {
  const [oid = '', parents = '', author_name = '', author_email = '', authored_at = '', committed_at = ''] = fields
    .slice(0, 6)
    .map((field) => field.toString());
  const [recorded = Buffer.alloc(0), refs = Buffer.alloc(0)] = fields.slice(6);
  const message = new StringDecoder().write(recorded.subarray(0, MOST_MESSAGE_BYTES)); // drops half a character
  const subject = /\S.*/.exec(message)?.[0].trimEnd() ?? '';
  return {
    commit: {
      oid,
      parents: parents.split(' ').filter(Boolean),
      author_name,
      author_email,
      authored_at,
      committed_at,
      subject,
    },
    message,
    message_truncated: recorded.length > MOST_MESSAGE_BYTES,
    refs: nameFromBytes(refs).match(/refs\/[^ ]+(?=, |$)/g) ?? [], // "HEAD -> refs/heads/main, tag: refs/tags/v1"
  };
}
