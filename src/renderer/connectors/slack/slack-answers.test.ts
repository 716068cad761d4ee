/*
 * Feeds the Slack parsers with answers that are incomplete or of the wrong types. A bad member may
 * cost its own value, but not the record around it; a record goes only when it lacks what
 * identifies it. The tests also cover the words for errors and which calls get a card.
 */
import { expect, test } from 'vitest';
import { connectorCall } from '../sample-calls';
import {
  isSlackMessagesCall,
  isSlackSearchCall,
  isSlackUserProfileCall,
  parseMessageSegment,
  parseSearch,
  parseUserProfile,
} from './slack-answers';
import { parseSlackError, slackErrorMessage } from './slack-errors';

/**
 * The parsers under test look at the structured answer and not at the tool, so one tool name
 * serves for messages, searches, profiles and errors.
 */
const answer = (structured?: Record<string, unknown>) => connectorCall({ tool: 'mcp_slack_read_channel', structured });
/** Values of every wrong type. */
const JUNK = [null, 7, true, '', {}, [], [null, 'x', 3, {}]];

test('messages are read as far as they can be', () => {
  // Two of the four entries survive, as a message needs its `ts`. In the first, the empty username
  // gives way to the user id, and a file without a name takes its title. In the last, the count
  // "3" is text and not a number, so it becomes 0.
  const messages = [
    {
      ts: '1.0',
      text: 'Ahoy',
      user_id: 'U1',
      username: '',
      files: [{ title: 'Rota' }, { url: 'https://x.example' }, 4],
    },
    { text: 'without a time' },
    null,
    { ts: '2.0', text: {}, reactions: [{ name: 'tada', count: '3' }, { count: 2 }], is_bot: 1 },
  ];
  const segment = parseMessageSegment(answer({ messages, channel_name: 'harbour', is_thread: 'yes' }));
  expect(segment).toMatchObject({
    channelName: 'harbour',
    isThread: false,
    messages: [
      { ts: '1.0', username: 'U1', files: [{ name: 'Rota' }], reactions: [] },
      { ts: '2.0', text: '', username: 'Unknown', files: [], reactions: [{ name: 'tada', count: 0 }] },
    ],
  });
  expect(segment?.messages).toHaveLength(2);
});

test('whatever stands in a member, the rest is read', () => {
  for (const junk of JUNK) {
    for (const member of ['text', 'user_id', 'username', 'avatar_url', 'files', 'reactions', 'channel_name', 'is_im']) {
      // A `ts` is all that a message or a hit needs, so the record must survive whatever the other
      // member holds.
      const record = { ts: '1.0', [member]: junk };
      expect(parseMessageSegment(answer({ messages: [record] }))?.messages).toHaveLength(1);
      expect(parseSearch(answer({ results: [record], query: junk }))?.hits).toHaveLength(1);
    }
    for (const member of ['id', 'team_id', 'display_name', 'title', 'email', 'status_text', 'presence', 'timezone'])
      expect(parseUserProfile(answer({ name: 'Tora', [member]: junk }))?.name).toBe('Tora');
    expect(parseSlackError(answer({ error: junk }))).toBeNull();
  }
  // Without a list, or a name or id, there is nothing to return. An empty list would be different:
  // it gives a result with no entries.
  expect([parseMessageSegment, parseSearch, parseUserProfile].map((parse) => parse(answer({})))).toEqual([
    null,
    null,
    null,
  ]);
});

test('a profile needs a name or an id', () => {
  // The id stands in for the name. "offline" is neither "active" nor "away", and a status of mere
  // spaces is empty once trimmed, so both become null.
  expect(parseUserProfile(answer({ id: 'U1', presence: 'offline', status_text: '  ' }))).toMatchObject({
    name: 'U1',
    presence: null,
    statusText: null,
  });
});

// Zero seconds leave "shortly" in place. The service's own message replaces our sentence for
// UNKNOWN, but not for FORBIDDEN. "toString" must not be found as a member that every object
// inherits.
test.each([
  [{ code: 'RATE_LIMITED', retry_after_seconds: 1.5 }, 'Rate limited by Slack — try again in 1.5s.'],
  [{ code: 'RATE_LIMITED', retry_after_seconds: 0 }, 'Rate limited by Slack — try again shortly.'],
  [{ code: 'FORBIDDEN', message: 'no' }, 'Slack refused this request (missing permission or scope).'],
  [{ code: 'UNKNOWN', message: 'Out to lunch' }, 'Out to lunch'],
  [{ code: 'UNKNOWN', message: '' }, 'Slack request failed.'],
  [{ code: 'TIMEOUT', message: 'late' }, null],
  [{ code: 'toString' }, null],
])('the error %j reads "%s"', (error, words) => {
  const slackError = parseSlackError(answer({ error }));
  expect(slackError && slackErrorMessage(slackError)).toBe(words);
});

test.each([
  ['mcp_slack_read_thread', isSlackMessagesCall],
  ['mcp_slack_search_messages', isSlackSearchCall],
  ['mcp_slack_get_user_profile', isSlackUserProfileCall],
])('%s has a card unless it answered with words alone', (tool, isCard) => {
  expect(isCard(connectorCall({ tool, status: 'running' }))).toBe(true);
  expect(isCard(connectorCall({ tool, structured: {} }))).toBe(true);
  expect(isCard(connectorCall({ tool, result: 'Done.' }))).toBe(false);
  // A structured answer isn't enough: the tool must be one that the card is for.
  expect(isCard(connectorCall({ tool: 'mcp_slack_post_message', structured: {} }))).toBe(false);
});

test('no error shows before the call has completed', () => {
  // `connectorCall` puts in the structured answer even for a running call, so only the status can
  // keep this error from showing.
  const call = connectorCall({
    tool: 'mcp_slack_read_thread',
    status: 'running',
    structured: { error: { code: 'AUTH' } },
  });
  expect(parseSlackError(call)).toBeNull();
});
