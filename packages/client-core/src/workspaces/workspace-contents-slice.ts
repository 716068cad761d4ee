import { type WorkspaceBlob, type WorkspaceLink, workspaces } from '@vorn/gateway-api/workspaces';
import type { Slice, VornState } from '../store/vorn-store';

export interface WorkspaceContentsSlice {
  /** By workspace id, like the maps below. A workspace whose links were never loaded has no entry. */
  workspaceLinks: ReadonlyMap<string, readonly WorkspaceLink[]>;
  /** The workspace's `updatedAt` for which its links were last asked for. */
  workspaceLinksSyncedAt: ReadonlyMap<string, string>;
  workspaceBlobs: ReadonlyMap<string, readonly WorkspaceBlob[]>;
  fetchWorkspaceLinks(workspaceId: string): Promise<void>;
  /** Fetches the links unless they are up to date with the workspace. */
  ensureWorkspaceLinks(workspaceId: string): void;
  fetchWorkspaceBlobs(workspaceId: string): Promise<void>;
}

// Always the same empty list, since screens compare lists by identity.
const NO_LINKS: readonly WorkspaceLink[] = [];
const NO_BLOBS: readonly WorkspaceBlob[] = [];

export const createWorkspaceContentsSlice: Slice<WorkspaceContentsSlice> = ({ ports }) => {
  const newestRequests = new Map<string, symbol>();

  /** Returns a function that says whether this is still the latest request for the key. */
  function beginRequest(key: string) {
    const request = Symbol();
    newestRequests.set(key, request);
    return () => newestRequests.get(key) === request;
  }

  return (set, get) => ({
    workspaceLinks: new Map(),
    workspaceLinksSyncedAt: new Map(),
    workspaceBlobs: new Map(),

    async fetchWorkspaceLinks(workspaceId) {
      const isNewest = beginRequest(`links:${workspaceId}`);
      const show = (links: readonly WorkspaceLink[]) =>
        set(({ workspaceLinks }) => ({ workspaceLinks: new Map(workspaceLinks).set(workspaceId, links) }));
      try {
        const links = await workspaces.links(ports.http, workspaceId);
        if (isNewest()) show(links);
      } catch (error) {
        ports.onHttpError('fetchWorkspaceLinks', error);
        if (!isNewest()) return;
        // Readers stop waiting, and the next one who needs the links asks again.
        const workspaceLinksSyncedAt = new Map(get().workspaceLinksSyncedAt);
        workspaceLinksSyncedAt.delete(workspaceId);
        set({ workspaceLinksSyncedAt });
        show(selectWorkspaceLinks(get(), workspaceId));
      }
    },

    ensureWorkspaceLinks(workspaceId) {
      const { workspacesById, workspaceLinksSyncedAt, fetchWorkspaceLinks } = get();
      const workspace = workspacesById.get(workspaceId);
      if (!workspace || workspaceLinksSyncedAt.get(workspaceId) === workspace.updatedAt) return;
      set({ workspaceLinksSyncedAt: new Map(workspaceLinksSyncedAt).set(workspaceId, workspace.updatedAt) });
      void fetchWorkspaceLinks(workspaceId);
    },

    async fetchWorkspaceBlobs(workspaceId) {
      const isNewest = beginRequest(`blobs:${workspaceId}`);
      const show = (blobs: readonly WorkspaceBlob[]) =>
        set(({ workspaceBlobs }) => ({ workspaceBlobs: new Map(workspaceBlobs).set(workspaceId, blobs) }));
      try {
        const blobs = await workspaces.blobs(ports.http, workspaceId);
        if (isNewest()) show(blobs);
      } catch (error) {
        ports.onHttpError('fetchWorkspaceBlobs', error);
        if (isNewest()) show(selectWorkspaceBlobs(get(), workspaceId)); // readers stop waiting
      }
    },
  });
};

export function selectWorkspaceLinks({ workspaceLinks }: VornState, workspaceId: string) {
  return workspaceLinks.get(workspaceId) ?? NO_LINKS;
}

export function selectWorkspaceBlobs({ workspaceBlobs }: VornState, workspaceId: string) {
  return workspaceBlobs.get(workspaceId) ?? NO_BLOBS;
}
