/*
 * Checks what happens to the data of a Linear issue before it is shown: shortened descriptions are
 * tidied, mentions of issues become links, brief states are folded into one move, and unreadable
 * fields become null or are dropped. One more test runs both description functions on long texts
 * and limits only their time.
 */
import { expect, test } from 'vitest';
import { cpuTime } from '../../../../tests/cpu-time';
import { cleanTruncatedDescription, linkifyDescription } from './description';
import { asLinearIssue } from './issue-detail';
import { statusMoves } from './status-moves';

const NOTE = '(truncated, use get_issue for full description)';

// Without the note, even half a link stays untouched. In the row with "[Ben (b)]", the last ")"
// lies inside the label, so the search for "](" starts just behind it and then looks back for the
// "[" that opens the label. A note alone gives an empty text, without "…".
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
  // The second address merely starts with the site's name; it is turned down because the
  // comparison includes the slash after the host.
  for (const other of [tag('https://evil.example'), tag(`${__LINEAR_SITE__}.evil.example/`), '<issue>MAP-98</issue>'])
    expect(linkifyDescription(other)).toContain(`[MAP-98](<${__LINEAR_SITE__}/issue/MAP-98>)`);
  expect(linkifyDescription('<issue>no id</issue>')).toBe('<issue>no id</issue>');
});

test.each(['[', '](', '[](', '<issue ', '<issue>A', ' ', '![x]('])('a long text of %j takes no time', (part) => {
  // The note is appended below because cleanTruncatedDescription returns early without it and
  // would skip the bracket searches.
  const text = part.repeat(250_000 / part.length);
  expect(cpuTime(() => linkifyDescription(cleanTruncatedDescription(text + NOTE)))).toBeLessThan(5000);
});

const at = (name: string, startedAt: string | null) => ({ state: { name, type: 'started' }, startedAt });

test('states in which an issue was only briefly belong to one move', () => {
  // The middle state disappears after 30 minutes but counts after two hours. A state whose
  // successor has no start time is kept, as its length is unknown, and a single state is no move.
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
  // A bare number is no priority here, since the schema wants an object with value and name.
  // States without a name and comments without a body are dropped, while an author of the wrong
  // type only becomes null.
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
