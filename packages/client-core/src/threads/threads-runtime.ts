import { selectPushContinuityToken } from '../notifications/notifications-slice';
import { createSeedGates } from '../store/keyed-refresh-gates';
import type { StoreContext } from '../store/store-context';
import type { Slice, VornState } from '../store/vorn-store';
import { LocalArchiveFlips } from './local-archive-flips';

export type ThreadsRuntime = ReturnType<typeof createThreadsRuntime>;

/** One subject's share of the threads slice. */
export type ThreadsPart<Part> = (context: StoreContext, runtime: ThreadsRuntime) => ReturnType<Slice<Part>>;

/** What the actions over threads remember together, beside the state. */
export function createThreadsRuntime({ ports, clock }: StoreContext, get: () => VornState) {
  const pushToken = () => selectPushContinuityToken(get());
  return {
    /** The deleted threads: an answer that was long on its way brings none of them back. */
    deletedIds: new Set<string>(),
    childSeedGates: createSeedGates({
      tokenSource: pushToken,
      onError: (error, parentThreadId) => ports.onHttpError(`fetchChildThreads ${parentThreadId}`, error),
      clock,
    }),
    archiveFlips: new LocalArchiveFlips(clock, pushToken),
    /** The session has ended: what takes many requests stops. */
    isOver: false,

    reset() {
      this.isOver = true;
      this.childSeedGates.reset();
    },
  };
}
