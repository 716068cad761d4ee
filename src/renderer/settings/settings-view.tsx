import { selectArchivedThreads } from '@vorn/client-core/threads/thread-selectors';
import { useEffect } from 'react';
import { useStore } from '../store/app-store';
import { useVornStore } from '../store/session/session-scope';
import { act } from '../workbench/act';
import { Button, Switch } from '../workbench/controls';

export function SettingsView() {
  const areTabsByWorkspace = useStore((state) => state.workspaceScopedTabs);
  const hasNotices = useStore((state) => state.threadNotifications);
  const hasSystemNotices = useStore((state) => state.systemNotifications);
  const { setWorkspaceScopedTabs, setThreadNotifications, setSystemNotifications } = useStore.getState();
  return (
    <>
      <h1 className="text-highlight">Settings</h1>
      <Switch name="Tabs by workspace" isOn={areTabsByWorkspace} onChange={setWorkspaceScopedTabs} />
      <p>When a thread ends or needs you:</p>
      <Switch name="Tell me in this window" isOn={hasNotices} onChange={setThreadNotifications} />
      <Switch name="Tell me through the system" isOn={hasSystemNotices} onChange={setSystemNotifications} />
      <ArchivedThreads />
    </>
  );
}

function ArchivedThreads() {
  const threads = useVornStore(selectArchivedThreads);
  const hasMore = useVornStore((state) => state.archivedHasMore);
  const { restoreThread, bulkDeleteThreads } = useStore.getState();
  useEffect(() => void act().fetchArchivedThreads(), []);
  return (
    <>
      <h2 className="text-highlight">Archived threads</h2>
      <ul aria-label="Archived threads">
        {threads.map(({ id, title }) => (
          <li key={id} className="flex items-center gap-2">
            <span className="grow truncate">{title || 'Untitled'}</span>
            <Button name="Restore" onClick={() => restoreThread(id)} />
            <Button name="Delete" onClick={() => bulkDeleteThreads([id])} />
          </li>
        ))}
      </ul>
      {hasMore && <Button name="More" onClick={() => act().loadMoreArchivedThreads()} />}
    </>
  );
}
