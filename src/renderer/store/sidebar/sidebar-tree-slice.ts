import type { AppSlice, AppState } from '../app-state';
import { toggleSetMember, withoutKey } from '../collections';
import { legacySidebarScopeKey, type SidebarLayout, sidebarScopeKeyFor } from './sidebar-scope';

export interface SidebarTreeSlice {
  sidebarLayoutByScope: Readonly<Record<string, SidebarLayout>>;
  /** Stands for the signed-in user and the environment. Null while nobody is signed in. */
  sidebarScopeKey: string | null;
  sidebarProjectOrder: readonly string[];
  collapsedProjectIds: ReadonlySet<string>;
  /** Shows the user's own layout. The first user of an environment gets the one from before each user had their own. */
  initSidebarScope(userId: string | null): void;
  toggleProjectCollapsed(projectId: string): void;
  setSidebarProjectOrder(projectIds: readonly string[]): void;
}

export const sidebarTreeSessionDefaults = () => ({
  collapsedProjectIds: new Set<string>(),
  sidebarProjectOrder: [],
  sidebarScopeKey: null,
});

export const createSidebarTreeSlice: AppSlice<SidebarTreeSlice> = (set) => ({
  ...sidebarTreeSessionDefaults(),
  sidebarLayoutByScope: {},
  initSidebarScope: (userId) =>
    set(({ environment, sidebarLayoutByScope: layouts }) => {
      const key = sidebarScopeKeyFor(userId, environment);
      if (key === null) return sidebarTreeSessionDefaults();
      const legacyKey = legacySidebarScopeKey(environment);
      const inherited = layouts[key] ? undefined : layouts[legacyKey];
      const layout = layouts[key] ?? inherited;
      return {
        sidebarScopeKey: key,
        sidebarProjectOrder: layout?.order ?? [],
        collapsedProjectIds: new Set(layout?.collapsed),
        ...(inherited && { sidebarLayoutByScope: { ...withoutKey(layouts, legacyKey), [key]: inherited } }),
      };
    }),
  toggleProjectCollapsed: (projectId) =>
    set((state) => {
      const collapsedProjectIds = toggleSetMember(state.collapsedProjectIds, projectId);
      return { collapsedProjectIds, ...writeScope(state, { collapsed: [...collapsedProjectIds] }) };
    }),
  setSidebarProjectOrder: (order) => set((state) => ({ sidebarProjectOrder: order, ...writeScope(state, { order }) })),
});

/** Adds the change to the user's saved layout. */
function writeScope(state: AppState, change: Partial<SidebarLayout>): Partial<SidebarTreeSlice> {
  const { sidebarScopeKey: key, sidebarLayoutByScope: layouts, sidebarProjectOrder, collapsedProjectIds } = state;
  if (key === null) return {};
  const layout = layouts[key] ?? { order: sidebarProjectOrder, collapsed: [...collapsedProjectIds] };
  return { sidebarLayoutByScope: { ...layouts, [key]: { ...layout, ...change } } };
}
