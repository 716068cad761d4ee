import type { QueuedMessageInfo } from '@vorn/gateway-api/queued-message';
import { isThreadStatusTerminal, type SuspendedReason, type ThreadStatus } from '@vorn/gateway-api/thread';
import type {
  DurableThreadEvent,
  GoalChangedPayload,
  ThreadCostSignal,
  ThreadEvent,
  ThreadSignal,
  ToolCompletedPayload,
} from '@vorn/gateway-api/thread-events';
import { type PromptRequestEffects, promptRequestEffects } from '../prompts/prompt-requests';
import type { StoreContext } from '../store/store-context';
import type { VornState } from '../store/vorn-state';
import type { ToolCallInfo } from './tool-call-info';
import { fileToolPath, toolCallSucceeded, toolDeviceId, touchesGitState } from './tool-helpers';

export interface EffectContext {
  /** The event came over the socket, not from the history. */
  live: boolean;
  /** The event was seen before or is older history: what it sets off must not happen again. */
  replay: boolean;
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
  promptResolved(promptId: string): void;
  goalChanged(goal: GoalChangedPayload, seq: number): void;
  toolSucceeded(result: ToolCompletedPayload, context: Pick<EffectContext, 'live'>): void;
}

/** Calls the hook that an event is for, if any. */
export function dispatchThreadEventEffects(event: ThreadEvent, context: EffectContext, hooks: ThreadEventEffects) {
  if (!event.durable) dispatchSignal(event, hooks);
  else if (!context.replay) dispatchNews(event, context, hooks);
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

function dispatchNews(event: DurableThreadEvent, { live }: EffectContext, hooks: ThreadEventEffects) {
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
      return hooks.askUserRequested(event.payload);
    case 'tool.approval_requested':
      return hooks.toolApprovalRequested(event.payload);
    case 'integration_connect.requested':
      return hooks.integrationConnectRequested(event.payload);
    case 'ask_user.answered':
    case 'tool.approval_resolved':
    case 'integration_connect.answered':
      return hooks.promptResolved(event.payload.prompt_id);
    case 'goal.changed':
      return hooks.goalChanged(event.payload, event.seq);
    case 'tool.completed':
      return toolCallSucceeded(event.payload) ? hooks.toolSucceeded(event.payload, { live }) : undefined;
  }
}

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

  const effectsOn = (threadId: string): ThreadEventEffects => ({
    ...promptRequestEffects(get, threadId),
    tokenProgress: (tokens) => events.emit('tokenProgress', { threadId, tokens }),
    agentStepEnded: () => events.emit('tokenProgress', { threadId, tokens: 0 }),
    costReported: (cost) =>
      get().ingestThreadCost(threadId, cost.api_message_id, {
        threadId: cost.thread_id,
        category: cost.category,
        modelId: cost.model_id,
        dollarCost: cost.dollar_cost,
        inputTokens: cost.input_tokens,
        outputTokens: cost.output_tokens,
        cacheReadTokens: cost.cache_read_tokens,
        cacheWriteTokens: cost.cache_write_tokens,
      }),
    queuedMessageUpserted: (message) => get().ingestQueuedMessage(threadId, message),
    queuedMessageRemoved: (id) => get().ingestQueuedRemoval(threadId, id),
    queuedMessagePromoted: (eventId) => get().pruneQueuedOnPromotion(threadId, eventId),
    threadTransitioned(status, reason, at) {
      get().applyThreadTransition(threadId, status, reason, at);
      // When the thread's record has told of this end before, the store takes no notice, and a prompt that the log has
      // brought up since would wait for ever.
      if (isThreadStatusTerminal(status)) get().dropThreadPrompt(threadId);
    },
    promptResolved: (promptId) => get().resolvePendingPrompt(threadId, promptId),
    goalChanged: (goal, seq) => get().applyGoalChanged(threadId, goal, seq),
    toolSucceeded({ tool_use_id, result_metadata: metadata }, { live }) {
      if (metadata?.type === 'open') events.emit('toolArtifactSurfaced', { threadId, target: metadata.target, live });
      const call = completedToolCall(threadId, tool_use_id);
      if (!call) return;
      const path = fileToolPath(call);
      if (path !== null) events.emit('deviceFsTouched', { threadId, deviceId: toolDeviceId(call), path });
      // Views of a working tree read it anew, which old results give no reason for.
      if (live && touchesGitState(call)) events.emit('gitStateTouched', { threadId });
    },
  });
  return (event, threadId, context) => dispatchThreadEventEffects(event, context, effectsOn(threadId));
}
