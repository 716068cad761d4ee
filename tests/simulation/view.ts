import type { ChatMessage } from '@vorn/client-core/feed/chat-message';
import { selectQueuedMessages } from '@vorn/client-core/sending/message-queue-slice';
import type { VornState } from '@vorn/client-core/store/vorn-store';
import { selectChildThreads, selectLiveThreads } from '@vorn/client-core/threads/thread-selectors';
import type { VThread } from '@vorn/gateway-api/thread';

export type View = ReturnType<typeof viewOf>;

/**
 * Returns all that a window shows, as plain data: the lists, and the content of these threads. For outdated threads,
 * what stands beside them is left out.
 */
export function viewOf(state: VornState, threadIds: readonly string[], outdated: ReadonlySet<string>) {
  return {
    threads: byId(selectLiveThreads(state).map(threadRecord)),
    workspaces: byId([...state.workspacesById.values()]),
    projects: byId(state.projects),
    devices: Object.fromEntries(state.devices.map((device) => [device.deviceId, device])),
    asks: state.incomingAsks,
    unread: [...state.unackedSeqByThread.keys()].sort(),
    inThreads: Object.fromEntries(threadIds.map((id) => [id, threadView(state, id, outdated.has(id))])),
  };
}

function threadView(state: VornState, threadId: string, isOutdated: boolean) {
  const messages = [...(state.messagesByThread.get(threadId)?.values() ?? [])];
  const isUnderWay = ({ kind, seq }: ChatMessage) => kind.type === 'user' && seq === null;
  return {
    messages: messages.filter((message) => !isUnderWay(message)).map(messageView),
    /** Messages that were sent and are not in the log yet. */
    underWay: messages.filter(isUnderWay).map(({ id }) => id),
    queue: selectQueuedMessages(state, threadId),
    prompt: state.pendingPromptsByThread.get(threadId)?.promptId,
    outgoingAsk: state.outgoingAskByThread.get(threadId)?.promptId,
    goal: state.goalByThread.get(threadId),
    beside: isOutdated
      ? null
      : {
          subagents: byId(selectChildThreads(state, threadId).map(threadRecord)),
          jobs: byId(state.jobs.filter(({ originThreadId }) => originThreadId === threadId)),
          timers: byId(state.triggers.filter((trigger) => trigger.threadId === threadId)),
          automations: byId(state.automations.filter((automation) => automation.threadId === threadId)),
        },
  };
}

/** Leaves out the times that only tell old news from new. */
function threadRecord({ lastTransitionAt, movedAt, ...thread }: VThread) {
  return thread;
}

/**
 * Leaves out what the log doesn't tell: the time at which a window has sent a message, and what a command had printed
 * when it was stopped.
 */
function messageView({ timestamp, kind, ...message }: ChatMessage) {
  if (kind.type === 'user') return { ...message, kind };
  if (kind.type !== 'tool') return { ...message, kind, timestamp };
  const toolCalls = kind.toolCalls.map(({ outputChunks, ...call }) =>
    call.outcome === 'cancelled' ? call : { ...call, outputChunks },
  );
  return { ...message, kind: { ...kind, toolCalls }, timestamp };
}

function byId<Row extends { id: string }>(rows: readonly Row[]) {
  return Object.fromEntries(rows.map((row) => [row.id, row]));
}
