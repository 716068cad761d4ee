import type { ThreadStatus } from '@vorn/gateway-api/thread';
import { expect, test } from 'vitest';
import type { OutgoingAsk, PendingPrompt } from '../prompts/pending-prompt';
import type { ChatMessage, MessageMap } from './chat-message';
import type { ToolCallInfo } from './tool-call-info';
import { deriveUIThreadState, type UIThreadState, uiThreadStateEqual } from './ui-thread-state';

const prompt: PendingPrompt = { kind: 'tool_approval', threadId: 'thread', promptId: 'p1', tools: [] };
const ask: OutgoingAsk = { threadId: 'thread', promptId: 'p2', toolUseId: 't2', addressee: 'ada', questions: [] };

function toolRows(...rows: [seq: number | null, ...ToolCallInfo['status'][]][]): MessageMap {
  const toRow = ([seq, ...statuses]: (typeof rows)[number]) =>
    ({ seq, kind: { type: 'tool', toolCalls: statuses.map((status) => ({ status })) } }) as ChatMessage;
  return new Map(rows.map((row, index) => [`${index}`, toRow(row)]));
}

test.each<{
  status?: ThreadStatus;
  prompt?: PendingPrompt;
  ask?: OutgoingAsk;
  messages?: MessageMap;
  tokens?: number;
  state: UIThreadState;
}>([
  { prompt, state: { type: 'stopped', threadStatus: 'unknown' } },
  { status: 'completed', prompt, ask, state: { type: 'awaiting_user_input', prompt } },
  { status: 'running', ask, tokens: 5, state: { type: 'awaiting_person', ask } },
  { status: 'suspended', tokens: 5, state: { type: 'stopped', threadStatus: 'suspended' } },
  { status: 'unknown', tokens: 5, state: { type: 'stopped', threadStatus: 'unknown' } },
  { status: 'pending', messages: new Map(), state: { type: 'stopped', threadStatus: 'pending' } },
  { status: 'pending', state: { type: 'awaiting_api_response' } },
  { status: 'running', messages: new Map(), state: { type: 'awaiting_api_response' } },
  {
    status: 'running',
    messages: toolRows([8, 'completed', 'running'], [5, 'completed']),
    tokens: 5,
    state: { type: 'running_tool_calls' },
  },
  {
    status: 'running',
    messages: toolRows([5, 'pending'], [8, 'completed']),
    tokens: 5,
    state: { type: 'inferencing', tokens: 5 },
  },
  {
    status: 'running',
    messages: toolRows([null, 'pending'], [null, 'completed'], [8, 'completed']),
    state: { type: 'running_tool_calls' },
  },
])('a thread that is $status with $tokens tokens shows as $state.type', ({ status, state, ...rest }) => {
  const { messages, tokens = 0, ...asked } = rest;
  expect(deriveUIThreadState(status, asked.prompt ?? null, messages, tokens, asked.ask)).toEqual(state);
});

test.each<[UIThreadState, UIThreadState, boolean]>([
  [{ type: 'inferencing', tokens: 10 }, { type: 'inferencing', tokens: 11 }, false],
  [{ type: 'stopped', threadStatus: 'failed' }, { type: 'stopped', threadStatus: 'failed' }, true],
  [{ type: 'stopped', threadStatus: 'failed' }, { type: 'stopped', threadStatus: 'completed' }, false],
  [{ type: 'awaiting_user_input', prompt }, { type: 'awaiting_user_input', prompt: { ...prompt } }, false],
  [{ type: 'awaiting_person', ask }, { type: 'awaiting_person', ask }, true],
  [{ type: 'running_tool_calls' }, { type: 'awaiting_api_response' }, false],
  [{ type: 'running_tool_calls' }, { type: 'running_tool_calls' }, true],
])('%j and %j are the same: %s', (a, b, same) => {
  expect(uiThreadStateEqual(a, b)).toBe(same);
});
