import { isThreadStatusActive, type ThreadStatus } from '@vorn/gateway-api/thread';
import { shallow } from 'zustand/vanilla/shallow';
import type { OutgoingAsk, PendingPrompt } from '../prompts/pending-prompt';
import type { ChatMessage, MessageMap } from './chat-message';
import { anyRunning } from './tool-call-state';

/** What a thread is doing, as its user sees it. */
export type UIThreadState =
  | { type: 'stopped'; threadStatus: ThreadStatus }
  | { type: 'awaiting_user_input'; prompt: PendingPrompt }
  | { type: 'awaiting_person'; ask: OutgoingAsk }
  | { type: 'running_tool_calls' }
  /** `tokens`: the output tokens of the step so far. */
  | { type: 'inferencing'; tokens: number }
  | { type: 'awaiting_api_response' };

/** `threadStatus` is undefined for a thread that the store doesn't know, `messages` while they aren't loaded. */
export function deriveUIThreadState(
  threadStatus: ThreadStatus | undefined,
  pendingPrompt: PendingPrompt | null,
  messages: MessageMap | undefined,
  tokens: number,
  outgoingAsk: OutgoingAsk | null = null,
): UIThreadState {
  if (threadStatus === undefined) return { type: 'stopped', threadStatus: 'unknown' };
  if (pendingPrompt) return { type: 'awaiting_user_input', prompt: pendingPrompt };
  if (outgoingAsk) return { type: 'awaiting_person', ask: outgoingAsk };
  const hasYetToBegin = threadStatus === 'pending' && messages?.size === 0;
  if (!isThreadStatusActive(threadStatus) || hasYetToBegin) return { type: 'stopped', threadStatus };
  if (hasInflightToolCalls(messages)) return { type: 'running_tool_calls' };
  return tokens > 0 ? { type: 'inferencing', tokens } : { type: 'awaiting_api_response' };
}

/** Answers by transcript. What a thread is doing is asked far more often than its transcript changes. */
const inflightCalls = new WeakMap<MessageMap, boolean>();

/** Whether the latest tool calls still run. Older ones that never completed don't count. */
export function hasInflightToolCalls(messages: MessageMap | undefined): boolean {
  if (!messages) return false;
  const known = inflightCalls.get(messages);
  if (known !== undefined) return known;
  let latest: ChatMessage['kind'] | null = null;
  let latestPlace = Number.NEGATIVE_INFINITY;
  for (const { kind, seq } of messages.values()) {
    const place = seq ?? Number.POSITIVE_INFINITY;
    if (kind.type !== 'tool' || place <= latestPlace) continue;
    latest = kind;
    latestPlace = place;
  }
  const areRunning = latest?.type === 'tool' && anyRunning(latest.toolCalls);
  inflightCalls.set(messages, areRunning);
  return areRunning;
}

export function isUIThreadStateActive({ type }: UIThreadState): boolean {
  return type !== 'stopped';
}

/** A thread that waits for a person is cancelled through its prompt instead. */
export function isUIThreadStateCancellable({ type }: UIThreadState): boolean {
  return type === 'inferencing' || type === 'running_tool_calls' || type === 'awaiting_api_response';
}

/** Returns what the thread waits for, which shows in place of its composer. */
export function promptOf(state: UIThreadState): PendingPrompt | OutgoingAsk | null {
  if (state.type === 'awaiting_user_input') return state.prompt;
  return state.type === 'awaiting_person' ? state.ask : null;
}

/** Prompts and questions are the same only when they are the same record. */
export function uiThreadStateEqual(a: UIThreadState, b: UIThreadState): boolean {
  return shallow(a, b);
}
