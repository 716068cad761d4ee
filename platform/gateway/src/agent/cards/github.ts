import type { PlayedCall } from '../played-calls';
import { ask, DAY, HOUR, timesBefore } from './answer';

const REPOSITORY = 'https://example.com/trail-map';

interface Row {
  number: number;
  title: string;
  author: string;
  /** How long ago the last thing happened to it. */
  age: number;
  state?: 'draft' | 'merged' | 'closed';
  comments?: number;
  checks?: 'passing' | 'pending' | 'failing';
}

/** As lists and searches tell of a pull request. */
export function pullRequestRow(now: number, { number, title, author, age, state, comments = 0, checks }: Row) {
  const at = timesBefore(now)(age);
  const isOver = state === 'merged' || state === 'closed';
  return {
    number,
    title,
    html_url: `${REPOSITORY}/pull/${number}`,
    state: isOver ? 'closed' : 'open',
    draft: state === 'draft',
    user: { login: author },
    comments,
    body: 'As we said on Monday.',
    created_at: isOver ? timesBefore(now)(age + 3 * DAY) : at,
    closed_at: isOver ? at : null,
    merged_at: state === 'merged' ? at : null,
    ...(checks && { ci: { state: checks, total: 4, ...checkCounts[checks] } }),
  };
}

const checkCounts = {
  passing: { passed: 4, failed: 0, pending: 0 },
  pending: { passed: 2, failed: 0, pending: 2 },
  failing: { passed: 3, failed: 1, pending: 0 },
};

const rows: readonly Row[] = [
  {
    number: 42,
    title: 'Draw only the trails in view',
    author: 'robin-maas',
    age: 2 * HOUR,
    comments: 4,
    checks: 'passing',
  },
  {
    number: 47,
    title: 'Ask the huts for their opening days instead of a list that somebody has to remember every autumn',
    author: 'noor-haddad',
    age: 26 * HOUR,
    comments: 11,
    checks: 'failing',
  },
  {
    number: 45,
    title: 'Colours for people who see no red',
    author: 'ida-lund',
    age: 2 * DAY,
    state: 'draft',
    checks: 'pending',
  },
  {
    number: 39,
    title: 'Say &ldquo;path&rdquo; &amp; not “polyline”',
    author: 'noor-haddad',
    age: 4 * DAY,
    state: 'merged',
  },
  {
    number: 31,
    title: 'Let goats report closed gates',
    author: 'tomas-berg',
    age: 9 * DAY,
    state: 'closed',
    comments: 23,
  },
];

export function askGitHub(now: number): PlayedCall[] {
  const ago = timesBefore(now);
  const items = rows.map((row) => pullRequestRow(now, row));
  const pullRequest = {
    number: 47,
    title: 'Ask the huts for their opening days',
    html_url: `${REPOSITORY}/pull/47`,
    state: 'open',
    draft: false,
    merged: false,
    mergeable_state: 'dirty',
    user: { login: 'noor-haddad' },
    requested_reviewers: ['robin-maas'],
    body: [
      '<h2>Why</h2>',
      '<p>The list of opening days ends in <b>December</b>. The huts keep one that does not: <https://example.com/huts></p>',
      '`<Hut open>` is now drawn from a `Map<string, Hut>`, so Map<string, Hut> is all that the map has to know.',
    ].join('\n\n'),
    base: { ref: 'main', repo: { full_name: 'example/trail-map' } },
    head: { ref: 'opening-days', repo: { full_name: 'example/trail-map' } },
    comments: 11,
    commits: 6,
    additions: 214,
    deletions: 38,
    changed_files: 8,
    ci: { state: 'failing', total: 14, passed: 13, failed: 1, pending: 0 },
    created_at: ago(26 * HOUR),
  };
  return [
    ask('github_list_pull_requests', { owner: 'example', repo: 'trail-map' }, { items }),
    ask('github_search_pull_requests', { query: 'huts is:open' }, { items: items.slice(1, 3) }),
    ask(
      'github_pull_request_read',
      { method: 'get', owner: 'example', repo: 'trail-map', pullNumber: 47 },
      pullRequest,
    ),
  ];
}
