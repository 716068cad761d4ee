import { idOf, timeOf, wireThread } from '@vorn/client-core/threads/test-threads';
import type { AppState } from '../app-state';
import { openTestWindow } from '../test-window';
import type { TabPage } from './pages';
import { restoreNavState } from './restore';
import { NEW_WORKSPACE, NO_PROJECT_GROUP, type TabGroup } from './tab';
import { tabsSessionDefaults } from './tabs-slice';

/** What the gateway has. Threads, projects and workspaces are named by numbers. */
export interface TestRecords {
  /** Threads with higher numbers were used later. */
  threads: Record<number, { project?: number; workspace?: number; archived?: boolean; parent?: number }>;
  projects: number[];
  workspaces?: Record<number, { project?: number }>;
  /** The path of a list that can't be loaded. */
  missing?: string;
  /** The answer to a request that starts a thread. */
  answerToCreate?(): Promise<unknown>;
}

const idOrNull = (number?: number) => (number === undefined ? null : idOf(number));

function answer(path: string, { threads, projects, workspaces = {}, missing }: TestRecords) {
  const [name] = path.split('?');
  switch (name === missing ? undefined : name) {
    case '/api/tasks':
      return {
        tasks: Object.entries(threads).map(([number, { project, workspace, archived, parent }], second) =>
          wireThread(Number(number), second, {
            title: `Thread ${number}`,
            project_id: idOrNull(project),
            workspace_id: idOrNull(workspace),
            archived,
            ...(parent && { kind: 'subagent', parent_task_id: idOf(parent) }),
          }),
        ),
      };
    case '/api/projects':
      return {
        projects: projects.map((number) => ({
          id: idOf(number),
          name: `${number}`,
          updated_at: timeOf(0),
          devices: [],
        })),
      };
    case '/api/workspaces':
      return Object.entries(workspaces).map(([number, { project }]) => ({
        id: idOf(Number(number)),
        project_id: idOrNull(project),
        status: 'active',
        updated_at: timeOf(0),
      }));
    default:
      throw new Error(`There is no ${name}.`);
  }
}

export type TestWindow = Awaited<ReturnType<typeof openWindow>>;

/** The number of the latest new thread. */
let lastNumber = 1000;

/** For tests: opens a window with a session of its own, and restores the navigation from `kept`. */
export async function openWindow(records: TestRecords, kept: Partial<AppState> = {}, hasFrozen = false) {
  const followed = new Set<string>();
  const { app, setApp, domain } = openTestWindow({
    answer({ method, path }) {
      if (method === 'GET') return answer(path, records);
      return path === '/api/tasks' ? records.answerToCreate?.() : {};
    },
    ports: {
      randomUUID: () => idOf(++lastNumber),
      onHttpError() {}, // this gateway has only threads, projects and workspaces
      threadFeed: {
        open: (threadId) => followed.add(threadId),
        close: (threadId) => followed.delete(threadId),
        rearm() {},
        getPinnedThreadIds: () => [],
      },
    },
  });
  setApp({ ...tabsSessionDefaults(), ...kept });
  app().initSidebarScope('ada');
  await domain().reconcile();
  restoreNavState(setApp, app, hasFrozen);
  setApp({ initialDataLoaded: true });

  const project = (number: number) => domain().projects.find(({ id }) => id === idOf(number)) ?? null;
  /** The id of the tab that shows the thread. */
  const tabOf = (thread: number) =>
    app().tabs.find(({ page }) => page.type === 'thread' && page.id === idOf(thread))?.id ?? '';
  return {
    app,
    set: setApp,
    domain,
    project,
    open: (thread: number) => app().openPage({ type: 'thread', id: idOf(thread) }),
    close: (thread: number) => app().closeTab(tabOf(thread)),
    tabOf,
    /** Describes the tab bar: the numbers of the threads, the selected one in brackets, after the view that covers them. */
    look() {
      const { appView, activeTabGroupKey, tabs, selectedTabId } = app();
      const view = appView ? `${appView.type} over ` : '';
      return `${view}${nameOf(activeTabGroupKey)}: ${tabsText({ tabs, selectedTabId: selectedTabId ?? '' })}`;
    },
    aside: () => Object.entries(app().tabGroupsByKey).map(([key, group]) => `${nameOf(key)}: ${tabsText(group)}`),
    followed: () => [...followed].map(nameOf),
  };
}

function tabsText({ tabs, selectedTabId }: TabGroup) {
  return tabs.map(({ id, page }) => (id === selectedTabId ? `[${pageText(page)}]` : pageText(page))).join(' ');
}

function pageText(page: TabPage) {
  if (page.type === 'thread') return nameOf(page.id);
  return page.workspaceId ? `new in ${nameOf(page.workspaceId)}` : 'new';
}

function nameOf(id: string) {
  return { [NO_PROJECT_GROUP]: 'no project', [NEW_WORKSPACE]: 'new workspace' }[id] ?? `${Number(id.slice(-12))}`;
}
