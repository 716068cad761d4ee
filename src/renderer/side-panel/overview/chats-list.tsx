import { selectWorkspaceMemberThreads } from '@vorn/client-core/threads/thread-selectors';
import { useMeantClicks } from '../../components/ui/clicks/use-meant-clicks';
import { relativeTimeShort } from '../../components/ui/format-ago';
import { useMinute } from '../../components/ui/use-minute';
import { useStore } from '../../store/app-store';
import { useVornStore } from '../../store/session/session-scope';
import { ThreadDenseRow } from '../rows/thread-dense-row';
import type { ListScope } from './lists';

export const useChats = (threadId: string) => useVornStore((state) => selectWorkspaceMemberThreads(state, threadId));

export function useChatCount({ threadId }: ListScope) {
  const { length } = useChats(threadId);
  return length > 1 ? length : 0;
}

export function ChatsList({ threadId }: ListScope) {
  const chats = useChats(threadId);
  const now = useMinute();
  const clicks = useMeantClicks(chats.map(({ id }) => id));
  return (
    <div {...clicks} role="none" className="px-2">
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
