/*
 * Builds GitHub calls whose answers hold pull requests of one made-up repository. `askGitHub`
 * turns the short `rows` into full records with `pullRequestRow`, which derives dates, flags and
 * check counts from a few fields, and wraps them as answers of a list and a search. The single
 * pull request that is read comes from `outsideItem` instead. `pullRequestRow` also serves callers
 * that need rows of their own.
 */
import { outsideItem } from '../../resources/outside-world';
import type { PlayedCall } from '../played-calls';
import { ask, DAY, HOUR, timesBefore } from './answer';

const REPOSITORY = 'https://example.com/trail-map';

interface Row {
  number: number;
  title: string;
  author: string;
  /** How long ago the latest activity was. */
  age: number;
  /**
   * Without a state, the pull request is open. A draft is open as well, with `draft` set.
   */
  state?: 'draft' | 'merged' | 'closed';
  comments?: number;
  checks?: 'passing' | 'pending' | 'failing';
}

/** Returns a pull request in the form that it has in lists and searches. */
export function pullRequestRow(now: number, { number, title, author, age, state, comments = 0, checks }: Row) {
  // This is the end of a finished pull request, but the creation of an open one. Number 39, merged
  // with an age of 4 days, was thus created 7 days ago and closed and merged 4 days ago.
  const at = timesBefore(now)(age);
  // Merged ones are reported as "closed", too; `merged_at` tells the two apart.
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

/**
 * The three counts have to add up to the `total` of 4 that `pullRequestRow` sets.
 */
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
    title: 'Say &quot;path&quot; &amp; not “polyline”',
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
  // The order of `rows` matters: the search takes the second and third, 47 and 45, which are both
  // open as its query demands.
  const items = rows.map((row) => pullRequestRow(now, row));
  return [
    ask('github_list_pull_requests', { owner: 'example', repo: 'trail-map' }, { items }),
    ask('github_search_pull_requests', { query: 'huts is:open' }, { items: items.slice(1, 3) }),
    ask(
      'github_pull_request_read',
      { method: 'get', owner: 'example', repo: 'trail-map', pullNumber: 47 },
      outsideItem('example/trail-map#47').data,
    ),
  ];
}
