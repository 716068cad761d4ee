/*
 * Shows the attachments of a thread's workspace as a grid, and gives their number for a tab. Both
 * read the same selection, so the number matches what the grid shows. Opening one adds a side
 * panel tab for that thread.
 */
import { workspaceKeyForThread } from '@vorn/client-core/threads/thread-selectors';
import { selectWorkspaceBlobs } from '@vorn/client-core/workspaces/workspace-contents-slice';
import { AttachmentGrid } from '../../files/viewers/attachment-grid';
import { useStore } from '../../store/app-store';
import { useVornStore } from '../../store/session/session-scope';
import { EmptySegment } from './empty-segment';
import type { ListScope } from './lists';

const useBlobs = (threadId: string) =>
  useVornStore((state) => selectWorkspaceBlobs(state, workspaceKeyForThread(state, threadId)));

export const useAttachmentCount = ({ threadId }: ListScope) => useBlobs(threadId).length;

export function AttachmentsList({ threadId }: ListScope) {
  const blobs = useBlobs(threadId);
  // An entry under the workspace's key counts as an answer, even an empty one. Without this check,
  // a list that hasn't been read yet would claim that there are no attachments.
  const isKnown = useVornStore((state) => state.workspaceBlobs.has(workspaceKeyForThread(state, threadId)));
  if (blobs.length === 0) return <EmptySegment label="No attachments yet." isKnown={isKnown} />;
  return (
    <div className="px-2 py-2">
      <AttachmentGrid
        blobs={blobs}
        onOpen={({ blobId, name, mimeType }) =>
          useStore.getState().openSidePanelTab(threadId, { kind: 'blob', blobId, name, mimeType }, name)
        }
      />
    </div>
  );
}
