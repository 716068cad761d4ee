import type { QueuedMessageInfo } from '@vorn/gateway-api/queued-message';
import { isThreadStatusTerminal, type SuspendedReason, type ThreadStatus } from '@vorn/gateway-api/thread';
import { readCost } from '@vorn/gateway-api/thread-cost';
import type {
  DurableThreadEvent,
  GoalChangedPayload,
  ThreadCostSignal,
  ThreadEvent,
  ThreadSignal,
  ToolCompletedPayload,
} from '@vorn/gateway-api/thread-events';
import type { GivenAnswers } from '../prompts/pending-prompt';
import { type PromptRequestEffects, promptRequestEffects } from '../prompts/prompt-requests';
import type { StoreContext } from '../store/store-context';
import type { VornState } from '../store/vorn-store';
import type { ToolCallInfo } from './tool-call-info';
import { toolCallSucceeded } from './tool-call-state';
import { fileToolPath, toolDeviceId, touchesGitState } from './touched-by-tools';

export interface EffectContext {
  /** Whether the event came over the socket, not from the history. */
  live: boolean;
  /** The prompts that are still open after this event and those that arrived with it. */
  openPrompts: ReadonlySet<string>;
}

/** What an event can set off besides a change of the transcript. */
export interface ThreadEventEffects extends PromptRequestEffects {
  tokenProgress(outputTokens: number): void;
  costReported(cost: ThreadCostSignal): void;
  queuedMessageUpserted(message: QueuedMessageInfo): void;
  queuedMessageRemoved(id: string): void;
  /** The agent has taken up a message, queued or not. */
  queuedMessagePromoted(eventId: string): void;
  agentStepEnded(): void;
  threadTransitioned(status: ThreadStatus, reason: SuspendedReason | null, at: string): void;
  promptResolved(promptId: string, answers?: GivenAnswers): void;
  goalChanged(goal: GoalChangedPayload, seq: number): void;
  toolSucceeded(result: ToolCompletedPayload): void;
}

/** Calls the hook that an event is for, if any. */
export function dispatchThreadEventEffects(
  event: ThreadEvent,
  { openPrompts }: Pick<EffectContext, 'openPrompts'>,
  hooks: ThreadEventEffects,
) {
  if (event.durable) dispatchDurable(event, openPrompts, hooks);
  else dispatchSignal(event, hooks);
}

function dispatchSignal(signal: ThreadSignal, hooks: ThreadEventEffects) {
  switch (signal.type) {
    case 'task.token_progress':
      return hooks.tokenProgress(signal.output_tokens);
    case 'task.cost':
      return hooks.costReported(signal);
    case 'task.queued_message':
      return hooks.queuedMessageUpserted(signal.message);
    case 'task.queued_message_removed':
      return hooks.queuedMessageRemoved(signal.id);
  }
}

function dispatchDurable(event: DurableThreadEvent, openPrompts: ReadonlySet<string>, hooks: ThreadEventEffects) {
  // Skips prompts that a later event closes: the record may already show the latest one, while the history tells of
  // others.
  const isOpen = ({ prompt_id }: { prompt_id: string }) => openPrompts.has(prompt_id);
  switch (event.type) {
    case 'user.message':
      return hooks.queuedMessagePromoted(event.event_id);
    case 'agent.message':
    case 'agent.message_aborted':
      return hooks.agentStepEnded();
    case 'task.transitioned': {
      const { to_status, reason } = event.payload;
      return hooks.threadTransitioned(to_status, reason ?? null, event.timestamp);
    }
    case 'ask_user.requested':
      return isOpen(event.payload) ? hooks.askUserRequested(event.payload) : undefined;
    case 'tool.approval_requested':
      return isOpen(event.payload) ? hooks.toolApprovalRequested(event.payload) : undefined;
    case 'integration_connect.requested':
      return isOpen(event.payload) ? hooks.integrationConnectRequested(event.payload) : undefined;
    case 'ask_user.answered':
      return hooks.promptResolved(event.payload.prompt_id, event.payload.response.answers);
    case 'tool.approval_resolved':
    case 'integration_connect.answered':
      return hooks.promptResolved(event.payload.prompt_id);
    case 'goal.changed':
      return hooks.goalChanged(event.payload, event.seq);
    case 'tool.completed':
      return toolCallSucceeded(event.payload) ? hooks.toolSucceeded(event.payload) : undefined;
  }
}

/** Returns the prompts that these events open and don't close. */
export function openPrompts(events: readonly ThreadEvent[]): ReadonlySet<string> {
  const open = new Set<string>();
  for (const event of events) {
    switch (event.type) {
      case 'ask_user.requested':
      case 'tool.approval_requested':
      case 'integration_connect.requested':
        open.add(event.payload.prompt_id);
        break;
      case 'ask_user.answered':
      case 'tool.approval_resolved':
      case 'integration_connect.answered':
        open.delete(event.payload.prompt_id);
        break;
      case 'task.transitioned':
        if (isThreadStatusTerminal(event.payload.to_status)) open.clear();
    }
  }
  return open;
}

/** Leaves out token counts that a later event of the same batch replaces. */
export function withoutOldTokenCounts(events: readonly ThreadEvent[]): readonly ThreadEvent[] {
  const latest = events.findLastIndex(({ type }) => TOKEN_NEWS.has(type));
  return events.filter(({ type }, index) => type !== 'task.token_progress' || index === latest);
}

const TOKEN_NEWS: ReadonlySet<ThreadEvent['type']> = new Set([
  'task.token_progress',
  'agent.message',
  'agent.message_aborted',
]);

/**
 * What a thread's events change in the rest of the store. `messageIdFor` names the row that holds a tool call, as the
 * reducer of the thread's feed knows it.
 */
export function createEventSideEffects(
  { events }: Pick<StoreContext, 'events'>,
  get: () => VornState,
  messageIdFor: (threadId: string, toolUseId: string) => string | undefined,
): (event: ThreadEvent, threadId: string, context: EffectContext) => void {
  const completedToolCall = (threadId: string, toolUseId: string): ToolCallInfo | null => {
    const kind = get()
      .messagesByThread.get(threadId)
      ?.get(messageIdFor(threadId, toolUseId) ?? '')?.kind;
    return (kind?.type === 'tool' && kind.toolCalls.find((call) => call.toolUseId === toolUseId)) || null;
  };

  const effectsOn = (threadId: string, { live, openPrompts }: EffectContext): ThreadEventEffects => ({
    ...promptRequestEffects(get, threadId),
    tokenProgress: (tokens) => events.emit('tokenProgress', { threadId, tokens }),
    agentStepEnded: () => events.emit('tokenProgress', { threadId, tokens: 0 }),
    costReported: (cost) => get().ingestThreadCost(threadId, cost.api_message_id, readCost(cost)),
    queuedMessageUpserted: (message) => get().ingestQueuedMessage(threadId, message),
    queuedMessageRemoved: (id) => get().ingestQueuedRemoval(threadId, id),
    queuedMessagePromoted: (eventId) => get().pruneQueuedOnPromotion(threadId, eventId),
    threadTransitioned(status, reason, at) {
      get().applyThreadTransition(threadId, status, reason, at);
      if (!isThreadStatusTerminal(status)) return;
      // If the record has told of this end before, the store ignores the change of status, and a prompt from before the
      // end would stay for ever. A prompt from after the end may already be shown, and must stay.
      const { pendingPromptsByThread, outgoingAskByThread, dropThreadPrompt } = get();
      const shown = [pendingPromptsByThread.get(threadId), outgoingAskByThread.get(threadId)];
      const isOver = (prompt: (typeof shown)[number]) => prompt && !openPrompts.has(prompt.promptId);
      if (openPrompts.size === 0 || shown.some(isOver)) dropThreadPrompt(threadId);
    },
    promptResolved: (promptId, answers) => get().resolvePendingPrompt(threadId, promptId, answers),
    goalChanged: (goal, seq) => get().applyGoalChanged(threadId, goal, seq),
    toolSucceeded({ tool_use_id, result_metadata: metadata }) {
      if (metadata?.type === 'open') events.emit('toolArtifactSurfaced', { threadId, target: metadata.target, live });
      const call = completedToolCall(threadId, tool_use_id);
      if (!call) return;
      const path = fileToolPath(call);
      if (path !== null) events.emit('deviceFsTouched', { threadId, deviceId: toolDeviceId(call), path });
      // Views of the working tree then read it again. The history is no reason for that.
      if (live && touchesGitState(call)) events.emit('gitStateTouched', { threadId });
    },
  });
  return (event, threadId, context) => dispatchThreadEventEffects(event, context, effectsOn(threadId, context));
}
