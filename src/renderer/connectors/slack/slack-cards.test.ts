/*
 * Compares all the words that a Slack card shows, in their order, for running, finished, empty and
 * failed calls. `shown` finds the card by its rule in `GROUP_CARDS`, renders it to static markup
 * and joins the texts between the tags with " | ". Dates in the expected texts depend on the
 * clock, which stands still at noon on March 4th, 2026.
 */
import { createElement } from 'react';
import { renderToStaticMarkup } from 'react-dom/server';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { GROUP_CARDS } from '../group-cards';
import { connectorCall } from '../sample-calls';

type Call = Omit<Parameters<typeof connectorCall>[0], 'tool'>;

// Months count from 0, so 2 is March. "Today" and "Yesterday" below rest on this day.
beforeEach(() => void vi.useFakeTimers({ now: new Date(2026, 2, 4, 12) }));
afterEach(() => void vi.useRealTimers());

/** Returns the texts of a card, piece by piece. */
function shown(rule: string, tool: string, call: Call) {
  // For a rule without a card this is undefined; the markup is then an empty div and the result an
  // empty string, so a wrong rule shows up as a difference in the text.
  const card = GROUP_CARDS.get(rule)?.([connectorCall({ tool: `mcp_slack_${tool}`, ...call })], false);
  // Effects don't run in static markup, so no picture gets loaded and the initials show, like the
  // "T" for Tora.
  const markup = renderToStaticMarkup(createElement('div', null, card));
  // Icons go first, so that no text within them counts. Each remaining tag ends a piece, which is
  // why a highlighted part of a word stands by itself.
  return markup
    .replace(/<svg.*?<\/svg>/gs, '')
    .split(/<[^>]*>/)
    .filter(Boolean)
    .join(' | ')
    .replaceAll('&quot;', '"')
    .replaceAll('&#x27;', "'");
}

/**
 * Gives a time in March at 9 o'clock as Slack writes it, in seconds and as text. It is made from
 * local time, like the clock above, so `ts(4, 5)` reads 09:05 in whatever time zone the tests run.
 */
const ts = (day: number, minute: number) => String(new Date(2026, 2, day, 9, minute).getTime() / 1000);
const expired = { error: { code: 'AUTH' } };
const SIGN_IN_AGAIN = 'Your Slack connection expired or was revoked — reconnect Slack in Integrations.';
const ahoy = { ts: ts(4, 5), username: 'Tora', text: 'Ahoy' };

// The heading names the channel by its name, else by the id from the arguments, else just as
// "messages". When an answer has both an error and messages, the heading says that it failed and
// the messages still show, without the error's sentence.
test.each<[Call, string]>([
  [{ status: 'running', args: { channel_id: 'C1' } }, 'Reading Slack messages (C1) | Reading Slack'],
  [{ status: 'running' }, 'Reading Slack messages (messages) | Reading Slack'],
  [
    { structured: { channel_name: 'pier', messages: [ahoy] } },
    'Read 1 message from #pier | Today | T | Tora | 09:05 | Ahoy',
  ],
  [{ structured: { is_thread: true, messages: [] } }, 'Read 0 thread messages | No messages found.'],
  [{ structured: {}, args: { channel_id: 'C1' } }, 'Read 0 messages from C1 | No messages found.'],
  [{ structured: expired }, `Messages failed | ${SIGN_IN_AGAIN}`],
  [{ structured: { ...expired, messages: [ahoy] } }, 'Messages failed | Today | T | Tora | 09:05 | Ahoy'],
  [{ isError: true, result: 'No answer' }, 'Messages failed | No answer'],
  [{ isError: true }, 'Messages failed | Slack request failed.'],
])('messages of %j', (call, text) => expect(shown('slack-messages', 'read_channel', call)).toBe(text));

test('days stand between the messages, and what cannot be dated has none', () => {
  // The message at "soon" gets neither a day nor a time. It also interrupts the day: "Yesterday"
  // stands before 09:02, not before 09:03, and again before 09:04.
  const messages = [ts(2, 1), ts(3, 2), ts(3, 3), 'soon', ts(3, 4)].map((ts) => ({ ts, username: 'Tora' }));
  expect(shown('slack-messages', 'read_thread', { structured: { messages } })).toBe(
    'Read 5 messages from messages | Monday, March 2nd | T | Tora | 09:01 | Yesterday | T | Tora | 09:02 | T | Tora | 09:03 | T | Tora | Yesterday | T | Tora | 09:04',
  );
});

test('files and reactions follow the text', () => {
  const files = [
    { name: 'rota.pdf', title: 'The rota', filetype: 'pdf' },
    { name: 'notes', filetype: 'text' },
    { name: 'archive.', filetype: 'zip' },
    { name: 'pier.jpg', is_image: true },
  ];
  // The skin tone is left out of the emoji. An unknown name stays as text between colons, and a
  // missing count is 0.
  const reactions = [{ name: 'thumbsup::skin-tone-4', count: 2 }, { name: 'gull' }];
  expect(
    shown('slack-messages', 'read_thread', { structured: { messages: [{ ...ahoy, files, reactions }] } }),
  ).toContain(
    'Ahoy | PDF | The rota | Pdf | NOTE | notes | Text | ZIP | archive. | Zip | pier.jpg | 👍 | 2 | :gull: | 0',
  );
});

const args = { query: 'deploy' };

// The match ignores case and is marked on its own: "deploy" splits "Deployed" into "Deploy" and
// "ed". A hit without a username shows the user id, else "Unknown", and a time that can't be read
// is left out.
test.each<[Call, string]>([
  [{ args, status: 'running' }, 'Searching Slack for "deploy" | Searching Slack…'],
  [{ status: 'running' }, 'Searching Slack | Searching Slack…'],
  [{ args, structured: { results: [] } }, '0 results for "deploy" | No messages matched.'],
  [{ args, structured: {} }, '0 results for "deploy" | No messages matched.'],
  [{ args, structured: expired }, `Search failed | ${SIGN_IN_AGAIN}`],
  [
    { args, structured: { results: [{ ...ahoy, text: 'Deployed', is_im: true }] } },
    '1 result for "deploy" | T | Tora | Direct Message with Tora | Today at 09:05 | Deploy | ed',
  ],
  [
    {
      structured: {
        results: [
          { ts: 'x', is_mpim: true },
          { ts: 'x', user_id: 'U1', channel_name: 'pier' },
        ],
      },
    },
    '2 results | U | Unknown | Group message | U | U1 | pier',
  ],
])('search of %j', (call, text) => expect(shown('slack-search', 'search_messages', call)).toBe(text));

// The heading prefers the display name, while the card itself shows the name: "Loaded Ops Bot"
// stands above "ops-bot".
test.each<[Call, string]>([
  [{ status: 'running' }, 'Loading profile | Querying Slack…'],
  [{ structured: {} }, 'Loaded profile | Profile unavailable — the user may not exist or be inaccessible.'],
  [{ structured: expired }, `Profile failed | ${SIGN_IN_AGAIN}`],
  [
    { structured: { name: 'ops-bot', display_name: 'Ops Bot', is_bot: true, team_id: 'T1' } },
    'Loaded Ops Bot | O | ops-bot | App | Slack app',
  ],
  [
    // Half a character would make the encoding of the person's address fail.
    { structured: { name: 'Tora', id: 'U1\ud800', team_id: 'T1', presence: 'away', email: 'tora@pier.example' } },
    'Loaded Tora | T | Tora | Away | Message | Huddle | Contact information | Email Address | tora@pier.example',
  ],
])('profile of %j', (call, text) => expect(shown('slack-profile', 'get_user_profile', call)).toBe(text));
