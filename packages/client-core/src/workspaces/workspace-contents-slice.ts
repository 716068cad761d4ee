import type { WorkspaceBlob, WorkspaceLink } from '@vorn/gateway-api/workspaces';
import type { Slice } from '../store/vorn-state';

export interface WorkspaceContentsSlice {
  /** By workspace id, as are the others; a workspace whose links were never loaded has no entry. */
  workspaceLinks: ReadonlyMap<string, readonly WorkspaceLink[]>;
  /** The workspace's `updatedAt` for which its links were last asked for. */
  workspaceLinksSyncedAt: ReadonlyMap<string, string>;
  workspaceBlobs: ReadonlyMap<string, readonly WorkspaceBlob[]>;
  fetchWorkspaceLinks(workspaceId: string): Promise<void>;
  /** Fetches the links unless they are those of the workspace as it stands. */
  ensureWorkspaceLinks(workspaceId: string): void;
  fetchWorkspaceBlobs(workspaceId: string): Promise<void>;
}

export const createWorkspaceContentsSlice: Slice<WorkspaceContentsSlice> = () => () => ({}) as WorkspaceContentsSlice;
