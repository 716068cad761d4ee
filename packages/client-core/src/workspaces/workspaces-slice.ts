/*
 * Keeps the user's workspaces in the store and decides which version of each one is shown. Records
 * from single fetches, pin replies and direct upserts pass through `upsertWorkspace`, while a
 * fetched list is filtered by the same `isNews` rule and stored in one go. A record that is stored
 * then gets its pin from `pins`, so a pin the user has just changed is not overwritten by a record
 * that doesn't know of it yet. Failed requests are reported to `ports.onHttpError` and don't
 * reject.
 */
import { type Workspace, workspaces } from '@vorn/gateway-api/workspaces';
import { ConfirmedValues } from '../store/confirmed-values';
import { RowsById } from '../store/rows-by-id';
import { takeTurns } from '../store/take-turns';
import type { Slice } from '../store/vorn-store';

export interface WorkspacesSlice {
  workspacesById: RowsById<Workspace>;
  /** Whether the list has been fetched. */
  workspacesSynced: boolean;
  /** Ids of the workspaces that are being fetched one by one. */
  workspaceLoading: ReadonlySet<string>;
  fetchWorkspace(workspaceId: string): Promise<void>;
  /** Returns whether the list is up to date. */
  fetchWorkspaces(): Promise<boolean>;
  upsertWorkspace(workspace: Workspace): void;
  setWorkspacePinned(workspaceId: string, pinned: boolean): Promise<void>;
}

export const createWorkspacesSlice: Slice<WorkspacesSlice> = ({ ports, clock }) => {
  // Made once for the slice and used without a key, so pin requests of different workspaces share
  // one line.
  const inTurn = takeTurns(clock);
  const pins = new ConfirmedValues<string | null>();
  /** When each deleted workspace was last changed. Older versions don't bring it back. */
  const deletions = new Map<string, string>();

  return (set, get) => {
    /** Returns the record with the pin as the user has just set or removed it. */
    function withPin(record: Workspace): Workspace {
      const pinnedAt = pins.receive(record.id, record.pinnedAt);
      return pinnedAt === record.pinnedAt ? record : { ...record, pinnedAt };
    }

    // Times are compared as text. A row dated 20 accepts news dated 20 or later, but a deletion
    // dated 20 only yields to something later, so a late copy of the deleted version stays out.
    const isNews = ({ id, updatedAt }: Workspace) =>
      updatedAt >= (get().workspacesById.get(id)?.updatedAt ?? '') && updatedAt > (deletions.get(id) ?? '');

    function store(records: readonly Workspace[]) {
      set({ workspacesById: get().workspacesById.with(records.map(withPin)) });
    }

    function setLoading(workspaceId: string, isLoading: boolean) {
      // Copies the set, so that the state gets a new object and the old one stays unchanged.
      const workspaceLoading = new Set(get().workspaceLoading);
      if (isLoading) workspaceLoading.add(workspaceId);
      else workspaceLoading.delete(workspaceId);
      set({ workspaceLoading });
    }

    return {
      workspacesById: new RowsById(),
      workspacesSynced: false,
      workspaceLoading: new Set(),

      async fetchWorkspace(workspaceId) {
        // No `await` stands between this check and the mark below, so two calls in a row can't
        // both get through.
        if (get().workspaceLoading.has(workspaceId)) return;
        setLoading(workspaceId, true);
        try {
          const { workspace } = await workspaces.get(ports.http, workspaceId);
          get().upsertWorkspace(workspace);
        } catch (error) {
          ports.onHttpError('fetchWorkspace', error);
        } finally {
          setLoading(workspaceId, false);
        }
      },

      async fetchWorkspaces() {
        try {
          const { items } = await workspaces.listAll(ports.http, { status: 'active' });
          // Filtered after the reply is in, so that changes and deletions made during the request
          // count. Rows that the reply lacks are kept.
          store(items.filter(isNews));
          set({ workspacesSynced: true });
          return true;
        } catch (error) {
          ports.onHttpError('fetchWorkspaces', error);
          return false;
        }
      },

      upsertWorkspace(record) {
        if (!isNews(record)) return;
        if (!record.deleteAfter) return store([record]);
        // Noted even when there is no such row, because a request still under way may bring the
        // workspace in.
        deletions.set(record.id, record.updatedAt);
        set({ workspacesById: get().workspacesById.without(record.id) });
      },

      async setWorkspacePinned(workspaceId, pinned) {
        try {
          await pins.edit(workspaceId, {
            from: get().workspacesById.get(workspaceId)?.pinnedAt ?? null,
            to: pinned ? new Date(clock.now()).toISOString() : null,
            // Leaves a missing row alone, so undoing a failed pin can't bring back a deleted
            // workspace. It writes the row directly, not through `store`, which would hand the
            // shown value to `pins` as if it were received.
            show(pinnedAt) {
              const { workspacesById } = get();
              const workspace = workspacesById.get(workspaceId);
              if (!workspace || workspace.pinnedAt === pinnedAt) return;
              set({ workspacesById: workspacesById.with([{ ...workspace, pinnedAt }]) });
            },
            async send() {
              get().upsertWorkspace(await inTurn(() => workspaces.setPinned(ports.http, workspaceId, pinned)));
              return undefined;
            },
          });
        } catch (error) {
          ports.onHttpError('setWorkspacePinned', error);
        }
      },
    };
  };
};
