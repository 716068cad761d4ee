/*
 * Carries out changes of threads for the window: it calls the session's action of the same kind,
 * waits, and then adjusts tabs and ticks and shows a notice. Each result passes through one guard
 * that empties it if the session changed during the wait, so nothing done for one session shows in
 * the next. The notices use `requested` or a list taken beforehand, while the tabs go by
 * `applied`.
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
import { currentRuntime, vornStore } from '../session/running-session';
import type { ThreadChanges } from './thread-actions-slice';
import {
  notifyArchived,
  notifyDeleted,
  notifyRestored,
  notifyThreadsMoved,
  notifyWorkspaceMoved,
} from './thread-toasts';

/** The session's state with its own actions, which the window's actions call. */
const session = (): VornState => vornStore().getState();

/** Returns the result of the change, or an empty one if the session has ended meanwhile: the next may be another user's. */
async function inThisSession(change: Promise<BulkThreadResult>): Promise<BulkThreadResult> {
  // The runtime serves as the session's identity. It must be taken before `await`, or the
  // comparison would always find the present one.
  const runtime = currentRuntime();
  const result = await change;
  return currentRuntime() === runtime ? result : NOTHING_DONE;
}

export const createThreadChanges: AppSlice<ThreadChanges> = (_, get) => ({
  archiveThread: (threadId) => get().bulkArchiveThreads([threadId]),
  restoreThread: (threadId) => get().bulkRestoreThreads([threadId]),

  async bulkArchiveThreads(threadIds, { silent = false } = {}) {
    const { requested, applied } = await inThisSession(session().bulkArchiveThreads(threadIds));
    // An emptied or refused result ends here, before ticks or tabs are touched.
    if (applied.length === 0) return;
    get().clearCheckedThreads();
    get().closeTabsForThreads(applied);
    if (!silent) notifyArchived(get, requested);
  },

  async bulkRestoreThreads(threadIds, { silent = false } = {}) {
    const { requested } = await inThisSession(session().bulkRestoreThreads(threadIds));
    // Tests `requested`, since the notice is the only thing to do and there are no tabs to change.
    if (requested.length > 0 && !silent) notifyRestored(get, requested);
  },

  async bulkDeleteThreads(threadIds) {
    const domain = session();
    // Taken before the request, because the deleted threads may be gone from the store afterwards.
    // It can be longer than `threadIds`.
    const deleted = selectThreadsDeletedWith(domain, threadIds).map(({ id }) => id);
    const { applied } = await inThisSession(domain.bulkDeleteThreads(threadIds));
    if (applied.length === 0) return;
    get().clearCheckedThreads();
    get().closeTabsForThreads(applied);
    notifyDeleted(get, deleted);
  },

  async changeThreadProject(threadId, projectId) {
    const domain = session();
    // The place that Undo returns the thread to; null stands for no project.
    const prevProjectId = findThreadById(domain, threadId)?.projectId ?? null;
    const { applied } = await inThisSession(domain.changeThreadProject(threadId, projectId));
    if (applied.length === 0) return;
    get().moveTabsForThreads(applied, projectId);
    notifyThreadsMoved(get, [{ id: threadId, prevProjectId }], projectId);
  },

  async bulkChangeThreadProject(threadIds, projectId, { silent = false } = {}) {
    const domain = session();
    // A snapshot of where each thread was, keyed by id, so that threads from different projects
    // can each go back to their own.
    const projectIds = new Map(selectThreadRows(domain).map((thread) => [thread.id, thread.projectId]));
    const result = await inThisSession(domain.bulkChangeThreadProject(threadIds, projectId));
    const { requested, applied, failed } = result;
    if (applied.length > 0) {
      get().clearCheckedThreads();
      get().moveTabsForThreads(applied, projectId);
      // An id that was not among the rows is treated as having had no project.
      const moved = requested.map((id) => ({ id, prevProjectId: projectIds.get(id) ?? null }));
      if (!silent) notifyThreadsMoved(get, moved, projectId);
    }
    // Separate from the branch above, so a move of three threads with one failure reports both.
    // One failure reads 'Failed to move thread', two read 'Failed to move 2 threads'.
    if (failed > 0) {
      get().addToast({ title: `Failed to move ${failed > 1 ? `${failed} threads` : 'thread'}`, type: 'error' });
    }
  },

  async moveWorkspaceToProject(workspaceId, projectId) {
    const domain = session();
    // Asked before the move, since the store's answer changes with it.
    const from = selectWorkspaceProjectId(domain, workspaceId);
    const { applied } = await inThisSession(domain.moveWorkspaceToProject(workspaceId, projectId));
    if (applied.length === 0) return;
    get().moveTabsForThreads(applied, projectId);
    notifyWorkspaceMoved(get, workspaceId, { from, to: projectId });
  },
});
