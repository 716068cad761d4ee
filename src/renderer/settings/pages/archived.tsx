import { selectArchivedThreads } from '@vorn/client-core/threads/thread-selectors';
import { useEffect } from 'react';
import { Button } from '../../components/ui/controls/button';
import { useStore } from '../../store/app-store';
import { vornStore } from '../../store/session/running-session';
import { useVornStore } from '../../store/session/session-scope';

export function ArchivedContent() {
  const threads = useVornStore(selectArchivedThreads);
  const hasMore = useVornStore((state) => state.archivedHasMore);
  const { restoreThread, bulkDeleteThreads } = useStore.getState();
  useEffect(() => void vornStore().getState().fetchArchivedThreads(), []);
  return (
    <>
      {threads.length === 0 && <p className="text-medium text-muted py-12 text-center">No archived threads</p>}
      <ul aria-label="Archived threads">
        {threads.map(({ id, title }) => (
          <li key={id} className="flex items-center gap-2">
            <span className="grow truncate">{title || 'Untitled'}</span>
            <Button onClick={() => restoreThread(id)}>Restore</Button>
            <Button onClick={() => bulkDeleteThreads([id])}>Delete</Button>
          </li>
        ))}
      </ul>
      {hasMore && <Button onClick={() => vornStore().getState().loadMoreArchivedThreads()}>More</Button>}
    </>
  );
}
