import { selectThreadUnread } from '@vorn/client-core/notifications/notifications-slice';
import { selectLiveThreadsByRecency } from '@vorn/client-core/threads/thread-selectors';
import type { VThread } from '@vorn/gateway-api/thread';
import { memo } from 'react';
import { useStore } from '../store/app-store';
import { goToThread } from '../store/navigation/go-to-thread';
import { HOME } from '../store/navigation/pages';
import { NEW_WORKSPACE } from '../store/navigation/tab';
import { threadInView } from '../store/navigation/thread-in-view';
import { useVornStore } from '../store/session/session-scope';
import { Button } from '../workbench/controls';
import { ProfileRow } from './profile-row';

/** Everything in the project, one key or click away. */
export function ThreadListSidebar() {
  const connection = useVornStore((state) => state.statusMessage);
  const { switchWorkspace, openPage } = useStore.getState();
  return (
    <nav className="flex min-h-0 grow flex-col gap-2 p-2">
      <Button name="New thread" onClick={() => switchWorkspace(NEW_WORKSPACE)} />
      <div className="flex gap-2">
        <Button name="Home" onClick={() => openPage(HOME)} />
        <Button name="Inbox" onClick={() => openPage({ type: 'inbox' })} />
      </div>
      {connection && <p role="status">{connection}</p>}
      <Threads />
      <ProfileRow>
        <Button name="Settings" onClick={() => openPage({ type: 'settings', tab: 'settings' })} />
      </ProfileRow>
    </nav>
  );
}

/** Those of all projects. */
function Threads() {
  const threads = useVornStore(selectLiveThreadsByRecency);
  const areSynced = useVornStore((state) => state.threadsSynced);
  const haveFailed = useVornStore((state) => state.failedLists.has('threads'));
  const current = useStore(threadInView);
  return (
    <>
      <ul aria-label="Threads" className="flex-1 overflow-y-auto">
        {threads.map((thread) => (
          <ThreadItem key={thread.id} thread={thread} isCurrent={thread.id === current} />
        ))}
      </ul>
      {threads.length === 0 && (
        <p>{areSynced ? 'No threads yet.' : haveFailed ? "The threads couldn't be loaded." : 'Loading …'}</p>
      )}
    </>
  );
}

const ThreadItem = memo(function ThreadItem({ thread, isCurrent }: { thread: VThread; isCurrent: boolean }) {
  const isUnread = useVornStore((state) => selectThreadUnread(state, thread.id));
  return (
    <li className="flex gap-2">
      <button
        type="button"
        aria-current={isCurrent}
        className="aria-[current=true]:text-highlight grow truncate text-left aria-[current=true]:underline"
        onClick={() => goToThread(thread.id, useStore.getState)}
      >
        {thread.title || 'Untitled'}
      </button>
      {isUnread && (
        <span role="img" aria-label="Unread">
          •
        </span>
      )}
      <span className="text-faint">{thread.status}</span>
    </li>
  );
});
