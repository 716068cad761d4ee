import { selectThreadMessages } from '@vorn/client-core/feed/messages-slice';
import { deriveUIThreadState, type UIThreadState, uiThreadStateEqual } from '@vorn/client-core/feed/ui-thread-state';
import { findThreadById } from '@vorn/client-core/threads/thread-selectors';
import type { StoreView } from '../store-view';

const NO_THREAD_STATE: UIThreadState = Object.freeze({ type: 'stopped', threadStatus: 'unknown' });

/** Returns a selector for screens to keep. Its result stays the same object as long as the thread's state is the same. */
export function selectUIThreadStateFor(threadId: string | null): (view: StoreView) => UIThreadState {
  let latest = NO_THREAD_STATE;
  if (threadId === null) return () => latest;
  return ({ app, domain }) => {
    const state = deriveUIThreadState(
      findThreadById(domain, threadId)?.status,
      domain.pendingPromptsByThread.get(threadId) ?? null,
      selectThreadMessages(domain, threadId),
      app.stepTokensByThread[threadId] ?? 0,
      domain.outgoingAskByThread.get(threadId) ?? null,
    );
    if (!uiThreadStateEqual(state, latest)) latest = state;
    return latest;
  };
}

const INFERENCING: UIThreadState = Object.freeze({ type: 'inferencing', tokens: 0 });

/** Like `selectUIThreadStateFor`, but without the number of tokens, which changes with every word. */
export function selectActivityFor(threadId: string): (view: StoreView) => UIThreadState {
  const select = selectUIThreadStateFor(threadId);
  return (view) => {
    const state = select(view);
    return state.type === 'inferencing' ? INFERENCING : state;
  };
}
