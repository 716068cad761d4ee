/** What a tab shows. */
export type TabPage =
  | { type: 'thread'; id: string }
  /** The draft of a new thread, in this workspace if there is one. */
  | { type: 'newThread'; workspaceId?: string };

/** A view that fills the window beside the sidebar, in place of the tabs. */
export type AppView =
  | { type: 'home' }
  | { type: 'settings'; tab: string }
  | { type: 'plugins' }
  | { type: 'inbox' }
  | { type: 'projectSettings'; projectId?: string };

export type NavPage = TabPage | AppView;

export const HOME: AppView = Object.freeze({ type: 'home' });

/** Returns the page for the draft of a new thread, in this workspace if there is one. */
export const draftIn = (workspaceId: string | null): TabPage =>
  workspaceId === null ? { type: 'newThread' } : { type: 'newThread', workspaceId };

export function isTabPage(page: NavPage): page is TabPage {
  return page.type === 'thread' || page.type === 'newThread';
}

export function pagesEqual(a: NavPage, b: NavPage): boolean {
  switch (a.type) {
    case 'thread':
      return b.type === 'thread' && a.id === b.id;
    case 'newThread':
      return b.type === 'newThread' && a.workspaceId === b.workspaceId;
    case 'settings':
      return b.type === 'settings' && a.tab === b.tab;
    case 'projectSettings':
      return b.type === 'projectSettings' && a.projectId === b.projectId;
    default:
      return a.type === b.type;
  }
}

export const appViewsEqual: (a: AppView, b: AppView) => boolean = pagesEqual;
