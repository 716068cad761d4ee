import type { VornState } from '@vorn/client-core/store/vorn-store';
import { workspaceKeyOf } from '@vorn/client-core/threads/thread-overlays';
import { selectLiveThreadsByRecency } from '@vorn/client-core/threads/thread-selectors';
import type { VThread } from '@vorn/gateway-api/thread';
import type { AppState, GetAppState } from '../app-state';
import type { StoreView } from '../store-view';

/** What the sidebar lists: the threads of one piece of work. */
export interface WorkspaceRow {
  workspaceId: string;
  /** Its latest thread, whose state and time it shows. */
  thread: VThread;
  /** The thread that it opens and renames: the one it began with or, once that is gone, the latest. */
  leadThreadId: string;
  title: string | null;
  pinnedAt: string | null;
}

interface SidebarRows {
  /** What was pinned first comes first. */
  pinnedRows: readonly WorkspaceRow[];
  /** The latest first. */
  recentRows: readonly WorkspaceRow[];
}

const known = new WeakMap<readonly VThread[], { madeFrom: readonly unknown[]; rows: SidebarRows }>();

/** Those of the selected project. The same record as long as none of them changes, so that screens can ask often. */
export function selectWorkspaceRows({ app, domain }: StoreView): SidebarRows {
  const threads = selectLiveThreadsByRecency(domain);
  const projectId = app.selectedProject?.id ?? null;
  const madeFrom = [projectId, domain.projects, domain.workspacesById];
  const last = known.get(threads);
  if (last?.madeFrom.every((value, index) => value === madeFrom[index])) return last.rows;
  const rows = splitPinnedRows(workspaceRowsOf(projectId, threads, domain));
  known.set(threads, { madeFrom, rows });
  return rows;
}

/** In one pass: there may be ten thousand threads, and this runs whenever one of them changes. */
function workspaceRowsOf(
  selectedProjectId: string | null,
  threads: readonly VThread[],
  { projects, workspacesById }: VornState,
): WorkspaceRow[] {
  const projectIds = new Set(projects.map(({ id }) => id));
  const rows = new Map<string, WorkspaceRow>();
  for (const thread of threads) {
    const { projectId } = thread;
    if ((projectId !== null && projectIds.has(projectId) ? projectId : null) !== selectedProjectId) continue;
    const workspaceId = workspaceKeyOf(thread);
    const latest = rows.get(workspaceId)?.thread;
    if (latest && thread.id !== workspaceId) continue;
    const workspace = workspacesById.get(workspaceId);
    rows.set(workspaceId, {
      workspaceId,
      thread: latest ?? thread,
      leadThreadId: thread.id,
      title: thread.title ?? workspace?.title ?? latest?.title ?? null,
      pinnedAt: workspace?.pinnedAt ?? null,
    });
  }
  return [...rows.values()];
}

/** In the order in which the sidebar shows and numbers them. */
export function splitPinnedRows(rows: readonly WorkspaceRow[]): SidebarRows {
  const timeOf = ({ pinnedAt }: WorkspaceRow) => pinnedAt ?? '';
  return {
    pinnedRows: rows.filter(({ pinnedAt }) => pinnedAt !== null).sort((a, b) => (timeOf(a) < timeOf(b) ? -1 : 1)),
    recentRows: rows.filter(({ pinnedAt }) => pinnedAt === null),
  };
}

export function openWorkspace({ workspaceId, leadThreadId }: WorkspaceRow, getAppState: GetAppState) {
  const { workspaceScopedTabs, switchWorkspace, openPage } = getAppState();
  if (workspaceScopedTabs) switchWorkspace(workspaceId);
  else openPage({ type: 'thread', id: leadThreadId });
}

/** What the user sees beside the sidebar: a workspace where tabs belong to workspaces, else a thread. */
export function selectIdInView({ appView, workspaceScopedTabs, selectedWorkspaceId, currentThreadId }: AppState) {
  if (appView) return null;
  return workspaceScopedTabs ? selectedWorkspaceId : currentThreadId;
}
