import { selectPushContinuityToken } from '../notifications/notifications-slice';
import { createSeedGates } from '../store/keyed-refresh-gates';
import type { StoreContext } from '../store/store-context';
import type { Slice, VornState } from '../store/vorn-state';
import { ArchiveReading } from './archive-reading';
import { LocalArchiveFlips } from './local-archive-flips';

export type ThreadsRuntime = ReturnType<typeof createThreadsRuntime>;

/** One subject's share of the threads slice. */
export type ThreadsPart<Part> = (context: StoreContext, runtime: ThreadsRuntime) => ReturnType<Slice<Part>>;

/** What the actions over threads remember together, beside the state. */
export function createThreadsRuntime({ ports, clock }: StoreContext, get: () => VornState) {
  return {
    /** Made up by this client: their times are of this machine's clock, which may be ahead of the service's. */
    optimisticIds: new Set<string>(),
    /** The deleted threads: an answer that was long on its way brings none of them back. */
    deletedIds: new Set<string>(),
    childSeedGates: createSeedGates({
      tokenSource: () => selectPushContinuityToken(get()),
      onError: (error, parentThreadId) => ports.onHttpError(`fetchChildThreads ${parentThreadId}`, error),
      clock,
    }),
    archiveFlips: new LocalArchiveFlips(clock),
    archiveReading: new ArchiveReading(),
    pendingRestoreIds: new Set<string>(),
    /** The renames whose requests are on their way. */
    dispatchedRenameIds: new Set<string>(),
    /** The last rename that waits for its turn or runs, by thread. */
    renameChainByThread: new Map<string, Promise<void>>(),
    /** The session has ended: what takes many requests stops. */
    isOver: false,

    reset() {
      this.isOver = true;
      this.childSeedGates.reset();
      this.archiveFlips.reset();
      this.pendingRestoreIds.clear();
      this.dispatchedRenameIds.clear();
      this.renameChainByThread.clear();
    },
  };
}
