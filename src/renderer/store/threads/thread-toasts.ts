import { counted } from '@vorn/client-core/text/counted';
import { Trash2 } from 'lucide-react';
import type { GetAppState } from '../app-state';
import type { ToastAction } from '../notices/toasts-slice';
import { vornStore } from '../session/running-session';
import { projectDisplayTitle } from '../sidebar/project-title';

const UNDO_TOAST_DURATION_MS = 8000;
const ARCHIVE_UNDO_TOAST_ID = 'undo:archive';
const REMOTE_ARCHIVE_UNDO_TOAST_ID = 'undo:remote-archive';
const RESTORE_UNDO_TOAST_ID = 'undo:restore';
const MOVE_UNDO_TOAST_ID = 'undo:move';
const DELETE_TOAST_ID = 'deleted:threads';

interface MovedThread {
  id: string;
  prevProjectId: string | null;
}

/** The threads that each notice is about. Ignored once the notice is gone. */
const noticedThreadIds = new Map<string, readonly string[]>();
let noticedMoves: { projectId: string | null; moved: readonly MovedThread[] } | null = null;

export function notifyArchived(getAppState: GetAppState, threadIds: readonly string[]) {
  notifyArchivedBy(getAppState, ARCHIVE_UNDO_TOAST_ID, 'Archived', threadIds);
}

/** For threads that another client, or the agent, has archived. */
export function notifyRemoteArchived(getAppState: GetAppState, threadIds: readonly string[]) {
  notifyArchivedBy(getAppState, REMOTE_ARCHIVE_UNDO_TOAST_ID, 'Vorn archived', threadIds);
}

function notifyArchivedBy(getAppState: GetAppState, toastId: string, verb: string, threadIds: readonly string[]) {
  const archived = consolidateIds(getAppState, toastId, threadIds);
  getAppState().upsertToast({
    id: toastId,
    title: `${verb} ${countThreads(archived)}`,
    type: 'info',
    actions: [
      undo(() => getAppState().bulkRestoreThreads(archived, { silent: true })),
      {
        prefix: 'View archived threads in',
        label: 'Settings',
        onClick: () => getAppState().openPage({ type: 'settings', tab: 'archived' }),
      },
    ],
    durationMs: UNDO_TOAST_DURATION_MS,
  });
}

export function notifyRestored(getAppState: GetAppState, threadIds: readonly string[]) {
  const restored = consolidateIds(getAppState, RESTORE_UNDO_TOAST_ID, threadIds);
  getAppState().upsertToast({
    id: RESTORE_UNDO_TOAST_ID,
    title: `Restored ${countThreads(restored)}`,
    type: 'info',
    actions: [undo(() => getAppState().bulkArchiveThreads(restored, { silent: true }))],
    durationMs: UNDO_TOAST_DURATION_MS,
  });
}

export function notifyDeleted(getAppState: GetAppState, threadIds: readonly string[]) {
  getAppState().upsertToast({
    id: DELETE_TOAST_ID,
    title: `Deleted ${countThreads(consolidateIds(getAppState, DELETE_TOAST_ID, threadIds))}`,
    description: 'Permanently deleted after 7 days',
    type: 'info',
    icon: Trash2,
  });
}

/** For a tab that was closed with a message for a new thread. Nothing else leads back to its text. */
export function notifyDraftClosed(getAppState: GetAppState, reopen: () => void) {
  getAppState().addToast({
    title: 'Closed a message that was not sent',
    type: 'info',
    actions: [undo(reopen)],
    durationMs: UNDO_TOAST_DURATION_MS,
  });
}

export function notifyThreadsMoved(
  getAppState: GetAppState,
  justMoved: readonly MovedThread[],
  projectId: string | null,
) {
  const earlier =
    isShown(getAppState, MOVE_UNDO_TOAST_ID) && noticedMoves?.projectId === projectId ? noticedMoves.moved : [];
  // Undo brings threads back to where they were before the first of these moves.
  const moved = [...earlier, ...justMoved.filter(({ id }) => !earlier.some((move) => move.id === id))];
  noticedMoves = { projectId, moved };

  const title = projectId === null ? 'No Project' : projectTitle(projectId);
  getAppState().upsertToast({
    id: MOVE_UNDO_TOAST_ID,
    title: `Moved ${countThreads(moved)}${title === undefined ? '' : ` to ${title}`}`,
    type: 'info',
    actions: [
      undo(() => {
        for (const origin of new Set(moved.map(({ prevProjectId }) => prevProjectId))) {
          const threadIds = moved.filter(({ prevProjectId }) => prevProjectId === origin).map(({ id }) => id);
          void getAppState().bulkChangeThreadProject(threadIds, origin, { silent: true });
        }
      }),
    ],
    durationMs: UNDO_TOAST_DURATION_MS,
  });
}

/** `count` is how many threads stay where they were. */
export function notifyMoveFailed(getAppState: GetAppState, count: number) {
  getAppState().addToast({ title: `Failed to move ${count > 1 ? `${count} threads` : 'thread'}`, type: 'error' });
}

/** Shows a notice for each move. It stays until it is closed. */
export function notifyWorkspaceMoved(
  getAppState: GetAppState,
  workspaceId: string,
  { from, to }: { from: string | null; to: string | null },
) {
  getAppState().addToast({
    title: `Moved thread to ${to === null ? 'No Project' : (projectTitle(to) ?? 'project')}`,
    type: 'info',
    actions: [undo(() => getAppState().moveWorkspaceToProject(workspaceId, from))],
  });
}

/** Adds later threads to a notice that is still shown. Its Undo is then for all of them. */
function consolidateIds(getAppState: GetAppState, toastId: string, threadIds: readonly string[]): readonly string[] {
  const earlier = isShown(getAppState, toastId) ? (noticedThreadIds.get(toastId) ?? []) : [];
  const all = [...new Set([...earlier, ...threadIds])];
  noticedThreadIds.set(toastId, all);
  return all;
}

function isShown(getAppState: GetAppState, toastId: string) {
  return getAppState().toasts.some(({ id }) => id === toastId);
}

const undo = (takeBack: () => unknown): ToastAction => ({ label: 'Undo', onClick: () => void takeBack() });
const countThreads = ({ length }: readonly unknown[]) => counted(length, 'thread');

function projectTitle(projectId: string): string | undefined {
  const project = vornStore()
    .getState()
    .projects.find(({ id }) => id === projectId);
  return project && projectDisplayTitle(project);
}
