import type { Workspace } from '@vorn/gateway-api/workspaces';
import type { Slice } from '../store/vorn-state';

export interface WorkspacesSlice {
  workspacesById: ReadonlyMap<string, Workspace>;
  /** The list has been fetched. */
  workspacesSynced: boolean;
  /** Ids of the workspaces that are being fetched one by one. */
  workspaceLoading: ReadonlySet<string>;
  fetchWorkspace(workspaceId: string): Promise<void>;
  fetchWorkspaces(): Promise<void>;
  upsertWorkspace(workspace: Workspace): void;
  setWorkspacePinned(workspaceId: string, pinned: boolean): Promise<void>;
}

export const createWorkspacesSlice: Slice<WorkspacesSlice> = () => () => ({}) as WorkspacesSlice;
