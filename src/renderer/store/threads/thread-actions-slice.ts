/*
 * Builds the part of the window's store that deals with threads: ticks, token counts, sending, and
 * changes such as archiving or moving. A change first runs as the session's own action, which
 * talks to the gateway. Its result then decides what the window does: tabs close or move for the
 * threads in `applied`, ticks are cleared and a notice is shown. What a notice or its Undo needs
 * from before, such as the old project, has to be read before the session's action starts.
 */
import type { VornState } from '@vorn/client-core/store/vorn-store';
import {
  findThreadById,
  selectThreadRows,
  selectThreadsDeletedWith,
  selectWorkspaceProjectId,
} from '@vorn/client-core/threads/thread-selectors';
import { NOTHING_DONE } from '@vorn/client-core/threads/threads-runtime';
import type { BulkThreadResult } from '@vorn/client-core/threads/threads-slice';
import type { AppSlice } from '../app-state';
import { toggleSetMember, withoutKey } from '../collections';
import { type ComposerSends, createComposerSends } from '../composer/start-or-continue-thread';
import { currentRuntime, vornStore } from '../session/running-session';
import {
  notifyArchived,
  notifyDeleted,
  notifyMoveFailed,
  notifyRestored,
  notifyThreadsMoved,
  notifyWorkspaceMoved,
} from './thread-toasts';

interface ChangeOptions {
  /** Whether no notice is shown. */
  silent?: boolean;
}

/** Changes of threads. The window adds two things to the session's own actions: tabs follow, and a notice offers to undo. */
interface ThreadChanges {
  /** Null takes the thread out of its project. */
  changeThreadProject(threadId: string, projectId: string | null): Promise<void>;
  bulkChangeThreadProject(
    threadIds: readonly string[],
    projectId: string | null,
    options?: ChangeOptions,
  ): Promise<void>;
  moveWorkspaceToProject(workspaceId: string, projectId: string | null): Promise<void>;
  archiveThread(threadId: string): Promise<void>;
  bulkArchiveThreads(threadIds: readonly string[], options?: ChangeOptions): Promise<void>;
  restoreThread(threadId: string): Promise<void>;
  bulkRestoreThreads(threadIds: readonly string[], options?: ChangeOptions): Promise<void>;
  bulkDeleteThreads(threadIds: readonly string[]): Promise<void>;
}

/**
 * The set and the record are replaced on a change and never altered in place, so a comparison by
 * reference is enough to notice it.
 */
export interface ThreadsSlice extends ThreadChanges, ComposerSends {
  /** The thread of the selected tab. */
  currentThreadId: string | null;
  /** The tokens of the agent's current step. */
  stepTokensByThread: Readonly<Record<string, number>>;
  /** The threads that are ticked for an action on all of them. */
  checkedThreadIds: ReadonlySet<string>;

  toggleCheckedThread(threadId: string): void;
  setThreadsChecked(threadIds: readonly string[], checked: boolean): void;
  clearCheckedThreads(): void;
  setThreadTokens(threadId: string, tokens: number): void;
  clearThreadTokens(threadId: string): void;
}

/**
 * A function and not a constant, so that each call hands out a set of its own.
 */
export const threadsSessionDefaults = () => ({
  currentThreadId: null,
  stepTokensByThread: {},
  checkedThreadIds: new Set<string>(),
});

/** The session's state with its own actions, which the window's actions call. */
const session = (): VornState => vornStore().getState();

/** Returns the result of the change, or an empty one if the session has ended meanwhile: the next may be another user's. */
async function inThisSession(change: Promise<BulkThreadResult>): Promise<BulkThreadResult> {
  // Read before the wait. The session's action has already been called by then, as it is the
  // argument, so this is the runtime it began in.
  const runtime = currentRuntime();
  const result = await change;
  return currentRuntime() === runtime ? result : NOTHING_DONE;
}

const createThreadChanges: AppSlice<ThreadChanges> = (_, get) => ({
  // One thread goes the same way as many, so clearing ticks, closing tabs and the notice need no
  // second version.
  archiveThread: (threadId) => get().bulkArchiveThreads([threadId]),
  restoreThread: (threadId) => get().bulkRestoreThreads([threadId]),

  async bulkArchiveThreads(threadIds, { silent = false } = {}) {
    const { requested, applied } = await inThisSession(session().bulkArchiveThreads(threadIds));
    // Also the way out when the request was refused or the session has ended: ticks, tabs and
    // notices then stay untouched.
    if (applied.length === 0) return;
    get().clearCheckedThreads();
    get().closeTabsForThreads(applied);
    if (!silent) notifyArchived(get, requested);
  },

  async bulkRestoreThreads(threadIds, { silent = false } = {}) {
    const { requested } = await inThisSession(session().bulkRestoreThreads(threadIds));
    // Restoring opens no tabs and leaves the ticks alone, so the notice is its only effect on the
    // window.
    if (requested.length > 0 && !silent) notifyRestored(get, requested);
  },

  async bulkDeleteThreads(threadIds) {
    const domain = session();
    // Must be read before the deletion, while the store still holds the threads. Asked to delete
    // A, which shares a workspace with B and C, this lists all three, and the notice counts 3.
    const deleted = selectThreadsDeletedWith(domain, threadIds).map(({ id }) => id);
    const { applied } = await inThisSession(domain.bulkDeleteThreads(threadIds));
    if (applied.length === 0) return;
    get().clearCheckedThreads();
    get().closeTabsForThreads(applied);
    notifyDeleted(get, deleted);
  },

  async changeThreadProject(threadId, projectId) {
    const domain = session();
    // Read before the change overwrites it. A thread that is not found counts as being in no
    // project.
    const prevProjectId = findThreadById(domain, threadId)?.projectId ?? null;
    const { applied } = await inThisSession(domain.changeThreadProject(threadId, projectId));
    if (applied.length === 0) return;
    get().moveTabsForThreads(applied, projectId);
    notifyThreadsMoved(get, [{ id: threadId, prevProjectId }], projectId);
  },

  async bulkChangeThreadProject(threadIds, projectId, { silent = false } = {}) {
    const domain = session();
    // Each thread's own project before the move, since they can differ: with A in one project and
    // C in none, Undo has to send them to different places.
    const projectIds = new Map(selectThreadRows(domain).map((thread) => [thread.id, thread.projectId]));
    const result = await inThisSession(domain.bulkChangeThreadProject(threadIds, projectId));
    const { requested, applied, failed } = result;
    // There is no early return here, because some threads may have moved while others failed, and
    // both are then reported.
    if (applied.length > 0) {
      get().clearCheckedThreads();
      get().moveTabsForThreads(applied, projectId);
      const moved = requested.map((id) => ({ id, prevProjectId: projectIds.get(id) ?? null }));
      if (!silent) notifyThreadsMoved(get, moved, projectId);
    }
    // Not subject to `silent`: a failure is shown even if the success would not be.
    if (failed > 0) notifyMoveFailed(get, failed);
  },

  async moveWorkspaceToProject(workspaceId, projectId) {
    const domain = session();
    // The origin has to be read now; after the change the store gives the new project.
    const from = selectWorkspaceProjectId(domain, workspaceId);
    const { applied } = await inThisSession(domain.moveWorkspaceToProject(workspaceId, projectId));
    if (applied.length === 0) return;
    get().moveTabsForThreads(applied, projectId);
    notifyWorkspaceMoved(get, workspaceId, { from, to: projectId });
  },
});

export const createThreadsSlice: AppSlice<ThreadsSlice> = (set, get) => ({
  ...threadsSessionDefaults(),
  ...createThreadChanges(set, get),
  ...createComposerSends(set, get),

  toggleCheckedThread: (threadId) =>
    set(({ checkedThreadIds }) => ({ checkedThreadIds: toggleSetMember(checkedThreadIds, threadId) })),
  setThreadsChecked: (threadIds, checked) =>
    set(({ checkedThreadIds }) => {
      // Works on a copy, because the set in the store may be in use by readers of the earlier
      // state.
      const checkedIds = new Set(checkedThreadIds);
      for (const id of threadIds) checked ? checkedIds.add(id) : checkedIds.delete(id);
      return { checkedThreadIds: checkedIds };
    }),
  clearCheckedThreads: () => set({ checkedThreadIds: new Set() }),
  setThreadTokens: (threadId, tokens) =>
    set((state) => {
      const { stepTokensByThread } = state;
      // Returning the same state makes zustand skip its subscribers, so a repeated count causes no
      // work on screen.
      if (stepTokensByThread[threadId] === tokens) return state;
      return { stepTokensByThread: { ...stepTokensByThread, [threadId]: tokens } };
    }),
  clearThreadTokens: (threadId) =>
    set((state) => {
      const { stepTokensByThread } = state;
      // A thread without a count leaves the state as it is, which again wakes no subscriber.
      return threadId in stepTokensByThread ? { stepTokensByThread: withoutKey(stepTokensByThread, threadId) } : state;
    }),
});
