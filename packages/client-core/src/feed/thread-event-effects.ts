import type { ThreadEvent } from '@vorn/gateway-api/thread-events';
import type { StoreContext } from '../store/store-context';
import type { VornState } from '../store/vorn-state';

export interface EffectContext {
  /** The event came over the socket, not from the history. */
  live: boolean;
  /** The event was seen before or is older history: what it sets off must not happen again. */
  replay: boolean;
}

/**
 * What a thread's events change besides its transcript. `messageIdFor` names the row that holds a tool call, as the
 * reducer of the thread's feed knows it.
 */
export function createEventSideEffects(
  { events }: StoreContext,
  get: () => VornState,
  messageIdFor: (threadId: string, toolUseId: string) => string | undefined,
): (event: ThreadEvent, threadId: string, context: EffectContext) => void {
  return (event, threadId, context) => {
    throw new Error(`not written: ${events} ${get()} ${messageIdFor(threadId, event.type)} ${context.live}`);
  };
}
