/*
 * Checks which rows a transcript is split into, and that their keys are reused whenever nothing
 * they depend on has changed. Keys are cached by transcript and policy tag, and a new transcript
 * is also compared with the last one of the same thread and tag. The tests therefore look at the
 * identity of the lists as well as their contents, and compare reused keys with freshly built
 * ones.
 */
import { expect, test } from 'vitest';
import type { ChatMessage, ChatMessageKind } from '../feed/chat-message';
import type { ToolCallInfo } from '../feed/tool-call-info';
import {
  assembleMergedToolMessage,
  encodeRowKey,
  type MergePolicy,
  rowIndexOfContent,
  rowSourceIds,
  selectRowKeys,
  snapshotMessageIds,
} from './row-keys';

const policy: MergePolicy = { tag: 'cards', breaksMerge: ({ name }) => name === 'card' };
const agent: ChatMessageKind = { type: 'agent' };
const tool = (name = 'look', agentMessage: string | null = null): ChatMessageKind => ({
  type: 'tool',
  toolCalls: [{ name, toolUseId: name } as ToolCallInfo],
  agentMessage,
});

const message = (id: string, seq: number | null, kind: ChatMessageKind, more: Partial<ChatMessage> = {}) => ({
  id,
  seq,
  kind,
  content: '',
  threadId: 'thread',
  timestamp: new Date(0),
  ...more,
});
const transcript = (...messages: ChatMessage[]) => new Map(messages.map((one) => [one.id, one]));
/**
 * The separator is a control character, so it is swapped for a plus sign to keep the expected keys
 * readable.
 */
const keys = (...messages: ChatMessage[]) =>
  selectRowKeys(transcript(...messages), policy).map((key) => key.replaceAll('\u0001', '+'));

// A tool message with text starts a row, but silent calls after it still join: "c" says "Hm", so
// the rows are a+b and c+d. The first model gets no mark. With models A, A, B, A the marks come
// before messages 2 and 3.
test.each<[string, ChatMessage[], string[]]>([
  ['nothing', [], []],
  [
    'what is on its way comes last',
    [message('sent', null, { type: 'user' }), message('b', 5, agent), message('a', 3, agent)],
    ['a:a', 'a:b', 'u:sent'],
  ],
  [
    'silent tool calls share a row, until the agent speaks',
    [message('a', 1, tool()), message('b', 2, tool()), message('c', 3, tool('look', 'Hm')), message('d', 4, tool())],
    ['t:a+b', 't:c+d'],
  ],
  [
    'a card stands alone',
    [message('a', 1, tool()), message('b', 2, tool('card')), message('c', 3, tool())],
    ['t:a', 't:b', 't:c'],
  ],
  [
    'a change of the model is marked',
    ['A', 'A', 'B', 'A'].map((modelId, index) => message(String(index), index, agent, { modelId })),
    ['a:0', 'a:1', 'm:2', 'a:2', 'm:3', 'a:3'],
  ],
  [
    'only some states are rows',
    (['done', 'suspended', 'cancelled', 'compacted'] as const).map((kind, index) =>
      message(kind, index, { type: 'status', kind }),
    ),
    ['s:cancelled', 's:compacted'],
  ],
])('%s', (_, messages, expected) => expect(keys(...messages)).toEqual(expected));

test('while text streams in, the keys stay the same list', () => {
  const messages = transcript(message('a', 1, tool()), message('b', 2, tool()), message('c', null, agent));
  // A new map misses the cache by transcript, so the same list can only come from the comparison
  // with the last one. Setting an existing key keeps its place in the map.
  const streamed = new Map(messages).set('c', message('c', null, agent, { content: 'More' }));
  const apart: MergePolicy = { tag: 'apart', breaksMerge: () => true };
  const [merged, separate] = [selectRowKeys(messages, policy), selectRowKeys(messages, apart)];
  expect(separate).toEqual(['t:a', 't:b', 'a:c']);
  expect(selectRowKeys(streamed, policy)).toBe(merged);
  expect(selectRowKeys(streamed, apart)).toBe(separate);
});

test('whatever a message turns into, the keys are those that a new transcript has', () => {
  const kinds: ChatMessageKind[] = [
    { type: 'user' },
    agent,
    tool(),
    tool('card'),
    tool('look', 'Hm'),
    { type: 'status', kind: 'done' },
    { type: 'status', kind: 'cancelled' },
  ];
  // These move the message before the first one, behind the logged ones, or behind the last by its
  // later time, or change its model. With seven kinds that makes 35 variants, and each is turned
  // into each.
  const places = [{}, { seq: 0 }, { seq: null }, { seq: null, timestamp: new Date(9) }, { modelId: 'B' }];
  const variants = kinds.flatMap((kind) => places.map((place) => message('b', 2, kind, place)));
  const [first, last] = [message('a', 1, tool(), { modelId: 'A' }), message('c', null, tool(), { modelId: 'A' })];
  for (const [row, was] of variants.entries()) {
    for (const [column, is] of variants.entries()) {
      // Leaves this transcript as the last one for the policy, so that the final call has
      // something to reuse. Its weak reference can't be cleared before the running job ends.
      selectRowKeys(transcript(first, was, last), policy);
      const messages = transcript(first, is, last);
      // The tag is different for each pair, so no last transcript is found and the keys are built
      // from scratch.
      const anew = selectRowKeys(messages, { ...policy, tag: `${row} ${column}` });
      expect(selectRowKeys(messages, policy)).toEqual(anew);
    }
  }
});

test('a row is found again after others joined it', () => {
  const merged = encodeRowKey('t', ['older', 'a', 'b']);
  expect(rowSourceIds(merged)).toEqual(['older', 'a', 'b']);
  // "t:a" is not in the list itself, so the tool row that contains "a" is found instead. Keys of
  // other kinds must match exactly, hence the -1 below.
  expect(rowIndexOfContent(['u:x', merged], 't:a')).toBe(1);
  expect(rowIndexOfContent(['u:x', merged], 'a:a')).toBe(-1);
});

test('a row of several messages shows the calls of all', () => {
  const [first, second] = [message('a', 1, tool('one')), message('b', 2, tool('two'))];
  expect(assembleMergedToolMessage([first])).toBe(first);
  // The joined message keeps the id of the first source, and the calls stay in the order of the
  // sources.
  const { id, kind } = assembleMergedToolMessage([first, second]) ?? {};
  expect([id, kind?.type === 'tool' && kind.toolCalls.map(({ name }) => name)]).toEqual(['a', ['one', 'two']]);
  expect(assembleMergedToolMessage([])).toBeNull();
});

test('a sent message is no history yet', () => {
  // Neither has a place in the log, but only the user's message is left out for that.
  const ids = snapshotMessageIds(transcript(message('sent', null, { type: 'user' }), message('step', null, agent)));
  expect([...ids]).toEqual(['step']);
});
