import type { Gate } from '@vorn/gateway-api/pending-creates';
import { selectPushContinuityToken } from '../notifications/notifications-slice';
import { createSeedGates } from '../store/keyed-refresh-gates';
import type { StoreContext } from '../store/store-context';
import type { Slice, VornState } from '../store/vorn-store';
import { LocalArchiveFlips } from './local-archive-flips';
import type { BulkThreadResult } from './threads-slice';

export type ThreadsRuntime = ReturnType<typeof createThreadsRuntime>;

/** One subject's share of the threads slice. */
export type ThreadsPart<Part> = (context: StoreContext, runtime: ThreadsRuntime) => ReturnType<Slice<Part>>;

export const NOTHING_DONE: BulkThreadResult = { requested: [], applied: [], failed: 0 };

/** What the thread actions share, besides the store's state. */
export function createThreadsRuntime({ ports, clock }: StoreContext, get: () => VornState) {
  const pushToken = () => selectPushContinuityToken(get());
  return {
    /** Ids of deleted threads. A response that is older than the deletion must not bring them back. */
    deletedIds: new Set<string>(),
    /** What is meant for a thread's agent once it has stopped waits here. */
    stops: new Map<string, Gate>(),
    childSeedGates: createSeedGates({
      tokenSource: pushToken,
      onError: (error, parentThreadId) => ports.onHttpError(`fetchChildThreads ${parentThreadId}`, error),
      clock,
    }),
    archiveFlips: new LocalArchiveFlips(clock, pushToken),
    /** The session has ended. Work that takes many requests stops before the next one. */
    isOver: false,

    reset() {
      this.isOver = true;
      this.childSeedGates.reset();
    },
  };
}
