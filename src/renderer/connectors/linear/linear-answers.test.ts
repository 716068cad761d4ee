import { expect, test } from 'vitest';
import { cpuTime } from '../../../../tests/cpu-time';
import { connectorCall } from '../sample-calls';
import { cleanTruncatedDescription, linkifyDescription } from './description';
import { asLinearIssue, isLinearIssueCardCall, isLinearListIssuesCall } from './linear-answers';
import { issueHeader } from './linear-get-issue-card';
import { issueListHeader } from './linear-list-issues-card';
import { statusMoves } from './status-moves';

const NOTE = '(truncated, use get_issue for full description)';

test.each([
  ['A hut [and more', 'A hut [and more'],
  [`Closed huts ${NOTE}`, 'Closed huts…'],
  [`Closed huts\n\n(truncated, use \`get_issue\` for full description)\n`, 'Closed huts…'],
  [`Ask [Ada](https://a.example) or [Ben (b)](https://b. ${NOTE}`, 'Ask [Ada](https://a.example) or…'],
  [`See ![the hut](https://a.ex${NOTE}`, 'See…'],
  [`See [x] and [the h${NOTE}`, 'See [x] and…'],
  [`See [the [h](htt${NOTE}`, 'See…'],
  [NOTE, ''],
])('a description that was cut short: %j', (text, cleaned) => expect(cleanTruncatedDescription(text)).toBe(cleaned));

test('other issues are links to their pages', () => {
  const tag = (href: string) => `see <issue id="1" href="${href}">MAP-98</issue>.`;
  const own = `${__LINEAR_SITE__}/trail-map/issue/MAP-98`;
  expect(linkifyDescription(tag(own))).toBe(`see [MAP-98](<${own}>).`);
  for (const other of [tag('https://evil.example'), tag(`${__LINEAR_SITE__}.evil.example/`), '<issue>MAP-98</issue>'])
    expect(linkifyDescription(other)).toContain(`[MAP-98](<${__LINEAR_SITE__}/issue/MAP-98>)`);
  expect(linkifyDescription('<issue>no id</issue>')).toBe('<issue>no id</issue>');
});

test.each(['[', '](', '[](', '<issue ', '<issue>A', ' ', '![x]('])('a long text of %j takes no time', (part) => {
  const text = part.repeat(250_000 / part.length);
  expect(cpuTime(() => linkifyDescription(cleanTruncatedDescription(text + NOTE)))).toBeLessThan(5000);
});

const at = (name: string, startedAt: string | null) => ({ state: { name, type: 'started' }, startedAt });

test('states in which an issue was only briefly belong to one move', () => {
  const movesOf = (...history: ReturnType<typeof at>[]) =>
    statusMoves(history).map(({ from, to }) => `${from} → ${to.state.name}`);
  const [todo, started] = [at('Todo', '2026-05-20T08:00:00Z'), at('Started', '2026-05-20T12:00:00Z')];
  expect(movesOf(todo)).toEqual([]);
  expect(movesOf(todo, started, at('Review', '2026-05-20T12:30:00Z'))).toEqual(['Todo → Review']);
  expect(movesOf(todo, started, at('Review', '2026-05-20T14:00:00Z'))).toEqual(['Todo → Started', 'Started → Review']);
  expect(movesOf(todo, started, at('Todo', '2026-05-20T12:01:00Z'))).toEqual(['Todo → Todo']);
  expect(movesOf(todo, started, at('Review', null))).toEqual(['Todo → Started', 'Started → Review']);
});

test('an issue shows what can be read of it', () => {
  expect(asLinearIssue({ id: 'MAP-17' })).toBeNull();
  const issue = asLinearIssue({
    id: 'MAP-17',
    title: 'Huts',
    priority: 2,
    labels: ['Map', 3],
    stateHistory: [{ state: null }, { state: {} }, { state: { name: 'Todo' } }],
    attachments: {},
    recentComments: [{ body: 'Yes', author: { name: 'Ada' } }, {}],
  });
  expect(issue).toMatchObject({ priority: null, labels: ['Map'], attachments: [], description: '' });
  expect(issue?.stateHistory).toEqual(
    [at('Todo', null)].map((entry) => ({ ...entry, state: { name: 'Todo', type: null } })),
  );
  expect(issue?.recentComments).toEqual([{ author: null, body: 'Yes', createdAt: null, url: null }]);
});

const issue = (id: string) => ({ id, title: 'Show closed trails' });
const get = { tool: 'mcp_linear_get_issue', args: { id: 'MAP-17' } };
const save = { tool: 'mcp_linear_save_issue' };
const list = { tool: 'mcp_linear_list_issues' };
const running = { status: 'running' as const };

test.each([
  [{ ...get, ...running }, 'Loading MAP-17'],
  [{ ...get, structured: issue('MAP-18') }, 'Loaded MAP-18'],
  [{ ...get, isError: true }, 'Issue failed'],
  [{ ...get, args: { id: 17 }, ...running }, 'Loading issue'],
  [{ ...save, ...running }, 'Creating issue'],
  [{ ...save, structured: issue('MAP-18') }, 'Created MAP-18'],
  [{ ...save, args: { id: '' }, isError: true }, 'Create failed'],
  [{ ...save, args: { id: 'MAP-17' }, ...running }, 'Updating MAP-17'],
])('what became of an issue: %j', (call, header) => {
  expect(isLinearIssueCardCall(connectorCall(call))).toBe(true);
  expect(issueHeader(connectorCall(call))).toBe(header);
});

const answer = (ids: string[], hasNextPage?: boolean) => ({ structured: { issues: ids.map(issue), hasNextPage } });

test.each([
  [[{ ...list, args: { team: 'Map', query: 'hut' }, ...running }], 'Listing issues (team: Map, "hut")'],
  [
    [{ ...list, args: { status: 'Todo', limit: 5, assignee: 3 }, ...answer([]) }],
    'Listed 0 issues (status: Todo, limit 5)',
  ],
  [[{ ...list, ...answer(['A-1'], true) }], 'Listed 1+ issue (all issues)'],
  [
    [
      { ...list, ...answer(['A-1', 'A-2']) },
      { ...list, ...answer(['A-2', 'A-3'], true) },
    ],
    'Listed 3+ issues (2 queries)',
  ],
  [
    [
      { ...list, ...answer(['A-1']) },
      { ...list, isError: true },
    ],
    'Listed 1 issue (2 queries)',
  ],
  [
    [
      { ...list, isError: true },
      { ...list, ...running },
    ],
    'Listing issues (2 queries)',
  ],
  [[{ ...list, isError: true }], 'List failed'],
])('what the agent looked through: %j', (calls, header) => {
  expect(calls.map(connectorCall).every(isLinearListIssuesCall)).toBe(true);
  expect(issueListHeader(calls.map(connectorCall))).toBe(header);
});

test('an answer without issues gets no card', () => {
  for (const structured of [undefined, {}, { issues: 'none' }, { issues: [{ id: 'A-1' }] }, { issues: [null] }])
    expect(isLinearListIssuesCall(connectorCall({ ...list, structured }))).toBe(false);
  for (const structured of [undefined, { id: 'A-1' }, { id: 1, title: 'Huts' }])
    expect(isLinearIssueCardCall(connectorCall({ ...get, structured }))).toBe(false);
});
