import type { VThread } from '@vorn/gateway-api/thread';
import { mergeByIdLWW } from '../store/newest-row';
import { isSameData } from '../store/same-data';
import { findInList } from './thread-list';

const idOf = ({ id }: VThread) => id;

/**
 * A record of a thread with what is known better here: a status that came after the record was written, and what the
 * record does not say. The very thread that is stored when there is nothing new.
 */
export function mergeThreadSnapshot(incoming: VThread, stored: VThread | undefined): VThread {
  if (!stored) return incoming;
  const merged = {
    ...incoming,
    enableThinking: incoming.enableThinking ?? stored.enableThinking,
    reasoningEffort: incoming.reasoningEffort === undefined ? stored.reasoningEffort : incoming.reasoningEffort,
    reasoningByModel: incoming.reasoningByModel ?? stored.reasoningByModel,
  };
  if (stored.lastTransitionAt !== null && stored.lastTransitionAt > incoming.updatedAt) {
    merged.status = stored.status;
    merged.suspendedReason = stored.suspendedReason;
    merged.lastTransitionAt = stored.lastTransitionAt;
    merged.archived = stored.archived;
  }
  return isSameData(merged, stored) ? stored : merged;
}

/** The very same list when the fetched one brings nothing new. What it lacks stays: that takes a closer look. */
export function mergeFetchedThreads(stored: readonly VThread[], fetched: readonly VThread[]): readonly VThread[] {
  return mergeByIdLWW(
    stored,
    fetched.map((thread) => mergeThreadSnapshot(thread, findInList(stored, thread.id))),
    idOf,
  );
}
