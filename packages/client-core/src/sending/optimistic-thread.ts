import type { VThread } from '@vorn/gateway-api/thread';

type Chosen = Pick<
  VThread,
  'id' | 'title' | 'prompt' | 'projectId' | 'workspaceId' | 'modelId' | 'enableThinking' | 'reasoningEffort'
> &
  Partial<Pick<VThread, 'reasoningByModel'>>;

/** A thread as it shows until the gateway has sent its record. */
export function optimisticThread(chosen: Chosen, now: string): VThread {
  return {
    reasoningByModel: undefined,
    ...chosen,
    modelAuto: chosen.modelId === null,
    status: 'running',
    suspendedReason: null,
    createdAt: now,
    updatedAt: now,
    lastInteractionAt: now,
    // This machine's clock may be ahead, and the thread would then miss its first transitions.
    lastTransitionAt: null,
    completedAt: null,
    kind: 'interactive',
    parentThreadId: null,
    agentName: null,
    subagentProfile: null,
    participants: [],
    messageCount: 0,
    archived: false,
    deleteAfter: null,
  };
}
