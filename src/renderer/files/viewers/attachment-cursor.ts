import type { WorkspaceBlob } from '@vorn/gateway-api/workspaces';
import type { SidePanelTabRecord } from '../../store/side-panel/side-panel-slice';

/** Leads to another attachment: to the tab that shows it, or else in the place of the one that shows. */
export type AttachmentStep = { kind: 'select'; tabId: string } | { kind: 'replace'; blob: WorkspaceBlob };

export interface AttachmentCursor {
  /** -1: the workspace's list has no such attachment. */
  index: number;
  total: number;
  prev: AttachmentStep | null;
  next: AttachmentStep | null;
}

/** Where an attachment stands among those of its workspace. */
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
