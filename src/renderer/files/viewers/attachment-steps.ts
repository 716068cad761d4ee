import type { WorkspaceBlob } from '@vorn/gateway-api/workspaces';
import type { SidePanelTabRecord } from '../../store/side-panel/side-panel-slice';

/** How to show another attachment: select the tab that has it, or put it in place of the one on show. */
export type AttachmentStep = { kind: 'select'; tabId: string } | { kind: 'replace'; blob: WorkspaceBlob };

export interface AttachmentCursor {
  /** -1 if the workspace's list has no such attachment. */
  index: number;
  total: number;
  prev: AttachmentStep | null;
  next: AttachmentStep | null;
}

/** Returns an attachment's position among those of its workspace, and the steps to the ones beside it. */
export function attachmentCursor(
  blobs: readonly WorkspaceBlob[],
  tabs: readonly SidePanelTabRecord[],
  blobId: string,
): AttachmentCursor {
  const index = blobs.findIndex((blob) => blob.blobId === blobId);
  const stepTo = (position: number): AttachmentStep | null => {
    const blob = index === -1 ? undefined : blobs[position];
    if (!blob) return null;
    const tab = tabs.find(({ content }) => content.kind === 'blob' && content.blobId === blob.blobId);
    return tab ? { kind: 'select', tabId: tab.id } : { kind: 'replace', blob };
  };
  return { index, total: blobs.length, prev: stepTo(index - 1), next: stepTo(index + 1) };
}
