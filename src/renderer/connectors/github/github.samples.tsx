/*
 * Shows the list cards, the detail cards and the full page with made-up pull requests, in the
 * states they can be in: running, answered, empty and failed. The rows in `ITEMS` feed the list
 * calls, and one of them is extended to the pull request behind the detail card and the page. The
 * data has the shape of tool answers and is parsed like them, so a change to the parsing shows up
 * here as well.
 */
import { connectorCall } from '../sample-calls';
import { asPRDetail } from './github-answers';
import { GitHubGetPRCard } from './github-get-pr-card';
import { GitHubListPRsCard } from './github-list-prs-card';
import { PRPage, PRTopStatus } from './pr-page';

export const title = 'Pull requests';

/**
 * An hour has 3,600,000 milliseconds, so `hoursAgo(30)` lies a day and six hours back. Counting
 * from the present keeps the ages the same whenever the samples are opened.
 */
const hoursAgo = (hours: number) => new Date(Date.now() - hours * 3_600_000).toISOString();
const page = (number: number) => `https://example.com/booking/pull/${number}`;

/**
 * `more` is spread last so that it can replace the defaults: the rows 396 and 391 turn "open" into
 * "closed" this way.
 */
const row = (number: number, title: string, login: string, hours: number, more: Record<string, unknown> = {}) => ({
  number,
  title,
  html_url: page(number),
  state: 'open',
  user: { login },
  created_at: hoursAgo(hours),
  ...more,
});
const checks = (state: string) => ({ ci: { state, total: 12, passed: 11, failed: 1, pending: 0 } });

/**
 * The order matters: `PULL_REQUEST` builds on the second row, and one list takes the first two.
 * Between them the rows are open, draft, merged and closed. The last two differ in that one has
 * `merged_at` and the other `closed_at`, and the second has a title long enough to test how a row
 * copes with it.
 */
const ITEMS = [
  row(412, 'Hold a seat for as long as its payment is open', 'mira_holt', 2, { comments: 4, ...checks('passing') }),
  row(
    409,
    'Read the holidays from the harbour calendar instead of a list that somebody has to extend',
    'jonas_ek',
    30,
    {
      comments: 11,
      ...checks('failing'),
    },
  ),
  row(405, 'Accessible colours for route maps', 'mira_holt', 50, { draft: true, ...checks('pending') }),
  row(396, 'Name the payment windows', 'jonas_ek', 200, { state: 'closed', merged_at: hoursAgo(75), comments: 7 }),
  row(391, 'Let dogs book their own seats', 'the_captain', 400, {
    state: 'closed',
    closed_at: hoursAgo(170),
    comments: 23,
  }),
];

/**
 * Adds to row 409 what only the reading of a single pull request uses. Being open and "dirty", it
 * makes the page report conflicts, and its one failure among 12 checks gives "11/12 checks" as
 * failing. The body mixes HTML with Markdown to try both. In the thread's hunk a removed and an
 * added line share the number 42, as they do when a line is replaced. `ada_berg` is both asked for
 * a review and has given one, so the timeline names her twice.
 */
const PULL_REQUEST = {
  ...ITEMS[1],
  merged: false,
  mergeable_state: 'dirty',
  body: [
    'The list of holidays ends in <b>December</b>. The harbour office keeps a calendar that does not: <https://example.com/days>',
    '<ul><li>`isHoliday` asks a `Map<string, Day>`.</li><li>On Sundays the <a href="/booking/pull/391">last answer</a> holds.</li></ul>',
  ].join('\n\n'),
  base: { ref: 'main' },
  head: { ref: 'harbour-calendar' },
  commits: 6,
  additions: 214,
  deletions: 38,
  changed_files: 8,
  requested_reviewers: ['ada_berg'],
  checkRuns: { total: 12, success: 11, pending: 0, failures: [{ name: 'Sailings on the 24th of December' }] },
  recentComments: [
    {
      author: 'the_captain',
      body: 'And when the 24th is a Sunday? Last time we sailed **twice**.',
      createdAt: hoursAgo(12),
      url: page(409),
    },
  ],
  reviewThreads: [
    {
      path: 'src/timetable/plan.ts',
      line: 43,
      isOutdated: true,
      hunk: [
        { sign: ' ', n: 41, text: 'export function planFor(day: Day) {' },
        { sign: '-', n: 42, text: '  return HOLIDAYS.includes(day) ? SUNDAY : WEEKDAY;' },
        { sign: '+', n: 42, text: '  if (day.weekday === 7) return SUNDAY;' },
        {
          sign: '+',
          n: 43,
          text: '  return holidays.has(day) ? SUNDAY : WEEKDAY; // Whit Monday too, says the captain',
        },
      ],
      comments: [
        { author: 'mira_holt', body: 'Does Whit Monday run the Sunday plan?', createdAt: hoursAgo(14), url: page(409) },
        { author: 'jonas_ek', body: 'The poster on pier 2 says no. It is from 2019.', createdAt: hoursAgo(13) },
      ],
    },
  ],
  recentCommits: [
    { sha: '4be19c2', message: 'Ask the harbour once a day', author: 'Jonas Ek', date: hoursAgo(29), url: page(409) },
  ],
  reviews: [
    { author: 'mira_holt', state: 'changes_requested', submittedAt: hoursAgo(12) },
    { author: 'ada_berg', state: 'approved', submittedAt: hoursAgo(3) },
  ],
};

const list = { tool: 'mcp_github_list_pull_requests', args: { owner: 'skerry-line', repo: 'booking' } };
const search = (query: string) => ({ tool: 'mcp_github_search_pull_requests', args: { query } });
/**
 * The number matches `PULL_REQUEST`, so the header names the same one while loading and
 * afterwards.
 */
const read = { tool: 'mcp_github_pull_request_read', args: { method: 'get', pullNumber: 409 } };
/**
 * `as const` keeps the status a literal type; as a plain string it would not fit a call's status.
 */
const running = { status: 'running' } as const;

/**
 * Each inner array is one card. The second has an answer and a call still running, so there are
 * rows to show under a loading header. The last two fail in different ways: one by its error flag
 * without a reason, the other with a reason in its result.
 */
const LISTS = [
  [connectorCall({ ...list, ...running })],
  [
    connectorCall({ ...list, structured: { items: ITEMS.slice(0, 2) } }),
    connectorCall({ ...search('dogs'), ...running }),
  ],
  [connectorCall({ ...list, structured: { items: ITEMS } })],
  [connectorCall({ ...search('dogs is:open'), structured: { items: [] } })],
  [connectorCall({ ...list, isError: true })],
  [connectorCall({ ...search('is:open is:shut'), result: 'MCP tool reported error: The search has two answers. []' })],
];
/**
 * The last two are both headed "Load PR failed", but only the final one has a reported reason that
 * replaces the card's error text.
 */
const DETAILS = [
  connectorCall({ ...read, ...running }),
  connectorCall({ ...read, structured: PULL_REQUEST }),
  connectorCall({ ...read, isError: true, result: 'GitHub did not answer within 30 seconds.' }),
  connectorCall({
    ...read,
    result: 'MCP tool reported error: failed to get pull request: GET https://example.com/pulls/409: 404 Not Found []',
  }),
];
/**
 * Null if the sample does not parse as a pull request, and then the page at the end is left out.
 */
const PAGE = asPRDetail(PULL_REQUEST);

/**
 * Cards are keyed by the id of their first call, so the ids that `connectorCall` gives out must
 * differ from sample to sample.
 */
export default function GitHubSamples() {
  return (
    <div className="flex w-full flex-col gap-3">
      {LISTS.map((tcs) => (
        <GitHubListPRsCard key={tcs[0]?.toolUseId} tcs={tcs} collapsed={false} />
      ))}
      {DETAILS.map((tc) => (
        <GitHubGetPRCard key={tc.toolUseId} tc={tc} collapsed={false} />
      ))}
      {PAGE && (
        <div className="bg-popover-bg rounded-card p-5">
          <p className="text-small text-muted flex gap-3 pb-4">
            <PRTopStatus pr={PAGE} />
          </p>
          <PRPage pr={PAGE} />
        </div>
      )}
    </div>
  );
}
