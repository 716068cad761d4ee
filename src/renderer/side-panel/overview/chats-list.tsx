/*
 * Lists the chats that belong to the same workspace as a thread, marks the one the panel belongs
 * to, and opens a chat in a thread tab on a click. The selection of chats is also used outside the
 * list, to name the chats that started subagents.
 */
import { selectWorkspaceMemberThreads } from '@vorn/client-core/threads/thread-selectors';
import type { VThread } from '@vorn/gateway-api/thread';
import { StatusDot } from '../../components/status-dot';
import { relativeTimeShort } from '../../components/ui/format-ago';
import { useMinute } from '../../components/ui/use-minute';
import { LineOfText } from '../../composer/line-of-text';
import { useStore } from '../../store/app-store';
import { useVornStore } from '../../store/session/session-scope';
import type { ListScope } from './lists';

export const useChats = (threadId: string) => useVornStore((state) => selectWorkspaceMemberThreads(state, threadId));

/**
 * A lone chat is the one that the user is in already, so it counts as 0, for which the tab shows
 * no number. Two chats count as 2.
 */
export function useChatCount({ threadId }: ListScope) {
  const { length } = useChats(threadId);
  return length > 1 ? length : 0;
}

export function ChatsList({ threadId }: ListScope) {
  const chats = useChats(threadId);
  // One clock for all rows, so that their ages are worked out from the same moment and move on
  // without a change to the threads.
  const now = useMinute();
  return (
    <div className="px-2">
      {chats.map((thread) => (
        <ThreadDenseRow
          key={thread.id}
          thread={thread}
          current={thread.id === threadId}
          age={relativeTimeShort(thread.lastInteractionAt, now)}
          onOpen={() => useStore.getState().openThreadTab(thread.id)}
        />
      ))}
    </div>
  );
}

/**
 * The row gets its age as finished text, which leaves the clock to the list.
 */
interface ThreadDenseRowProps {
  thread: VThread;
  current: boolean;
  /** How long ago the chat was last used. */
  age: string;
  onOpen(): void;
}

/** A chat of the workspace. */
function ThreadDenseRow({ thread, current, age, onOpen }: ThreadDenseRowProps) {
  // A title that is missing or has nothing but spaces is replaced, so the row doesn't end up
  // without words.
  return (
    <button
      type="button"
      aria-current={current}
      onClick={onOpen}
      className={`text-normal rounded-medium h-row duration-hover flex w-full items-center gap-2 px-2 text-left -outline-offset-2 transition-colors ${current ? 'bg-surface-active text-highlight' : 'text-muted hover:bg-surface-hover hover:text-highlight'}`}
    >
      <span className="flex w-4 shrink-0 justify-center">
        <StatusDot threadId={thread.id} size="small" />
      </span>
      <LineOfText text={thread.title?.trim() || 'Untitled chat'} />
      <span className={`text-small tabular-nums ${current ? 'text-muted' : 'text-faint'}`}>{age}</span>
    </button>
  );
}
