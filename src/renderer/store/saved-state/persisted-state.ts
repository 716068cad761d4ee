/*
 * Decides which fields of the app state are saved and what makes a stored value usable. The keys
 * of one table of schemas drive the picking, the comparing and the restoring, so a field added
 * there takes part in all three. Defaults come from a newly created store cut by the same
 * `partialize` as a saved state. `repaired` knows just the current field names, so a record has to
 * go through `migrate` first.
 */
import { isCreateReasoningKey } from '@vorn/gateway-api/composer-key';
import { getReachableEnvironments } from '@vorn/gateway-api/environments';
import { quick } from '@vorn/gateway-api/quick-schema';
import { z } from '@vorn/gateway-api/z';
import { COHORTS } from '@vorn/shared/update-cohorts';
import { type AppState, createAppStore } from '../app-state';
import { appView, byKey, listOf, overview, panelTabs, tab, tabGroup } from './navigation-shapes';

const text = z.string();

/** Where the user is. */
const navigationFields = {
  tabs: listOf(tab),
  selectedTabId: text.nullable(),
  tabGroupsByKey: byKey(tabGroup),
  activeTabGroupKey: text,
  selectedWorkspaceId: text.nullable(),
  appView: appView.nullable(),
  navStateScope: text.nullable(),
  sidePanelOpen: z.boolean(),
  sidePanelWidthFraction: z.number(),
  sidePanelTabsByWorkspace: byKey(panelTabs),
  sidePanelOverviewByWorkspace: byKey(overview),
};

/** The fields that the window saves, and the shape that each needs to be usable. */
const persistedFields = {
  ...navigationFields,
  colorSchemeOverride: z.enum(['system', 'light', 'dark']),
  defaultWorkdir: text.nullable(),
  environment: z.enum(getReachableEnvironments()),
  sidebarView: z.enum(['active', 'archived']),
  sidebarGroupBy: z.enum(['projects', 'updated']),
  sidebarLayoutByScope: byKey(z.object({ order: listOf(text), collapsed: listOf(text) })),
  leftSidebarWidth: z.number(),
  leftSidebarCollapsed: z.boolean(),
  lastProjectId: text.nullable(),
  projectMru: listOf(text.nullable()),
  onboardingByUser: byKey(z.boolean()),
  updateCohort: z.enum(COHORTS),
  threadNotifications: z.boolean(),
  systemNotifications: z.boolean(),
  fileAutoSave: z.boolean(),
  workspaceScopedTabs: z.boolean(),
  compactTerminalCalls: z.boolean(),
  enableThinkingBySlot: byKey(z.boolean()),
  reasoningEffortBySlot: byKey(text),
  reasoningProBySlot: byKey(z.boolean()),
} satisfies { [Field in keyof AppState]?: z.ZodType<AppState[Field]> };

type PersistedField = keyof typeof persistedFields;
export type PersistedState = Pick<AppState, PersistedField>;
/** A record of any version. Each field may be missing or have any value. */
export type StoredRecord = Readonly<Record<string, unknown>>;

/**
 * The order of the table becomes the order of keys in the saved text. `persistStore` compares
 * texts to skip needless writes, which needs the same order at each call.
 */
const FIELDS = Object.keys(persistedFields) as PersistedField[];
const NAVIGATION = Object.keys(navigationFields) as PersistedField[];

function pick(state: PersistedState, fields: readonly PersistedField[]): Partial<PersistedState> {
  return Object.fromEntries(fields.map((field) => [field, state[field]]));
}

/** Returns the fields of a window that remembers nothing. */
export const persistedDefaults = () => partialize(createAppStore().getState());
/**
 * `migrateV8ToV9` spreads this over an old record, which resets the navigation and leaves the
 * other settings alone.
 */
export const navPersistDefaults = () => pick(persistedDefaults(), NAVIGATION);

/**
 * Compares by reference, so an update has to replace a list or map: one changed in place would not
 * be saved. A rebuilt but equal value merely costs a text that `persistStore` finds unchanged.
 */
export function isKeptAlike(state: AppState, other: AppState): boolean {
  return FIELDS.every((field) => state[field] === other[field]);
}

/**
 * The three maps by slot stand after the spread so that their filtered versions win.
 */
export function partialize(state: AppState): PersistedState {
  return {
    ...(pick(state, FIELDS) as PersistedState),
    enableThinkingBySlot: createScopeOnly(state.enableThinkingBySlot),
    reasoningEffortBySlot: createScopeOnly(state.reasoningEffortBySlot),
    reasoningProBySlot: createScopeOnly(state.reasoningProBySlot),
  };
}

/** Keeps only the choices for new threads. Those made in a thread end with the window. */
function createScopeOnly<Value>(bySlot: Readonly<Record<string, Value>>): Record<string, Value> {
  // With `create::m1` and a thread's key in the map, just `create::m1` is left.
  return Object.fromEntries(Object.entries(bySlot).filter(([key]) => isCreateReasoningKey(key)));
}

/** Returns the stored record, with defaults for fields that are missing or unusable. */
export function repaired(stored: StoredRecord): PersistedState {
  // A missing field is parsed as undefined, which none of these schemas accepts, so it gets its
  // default. The parsed data is used rather than the stored value, because lists and maps have
  // dropped their unusable members in it.
  const usable = FIELDS.flatMap((field) => {
    const parsed = quick<unknown>(persistedFields[field]).safeParse(stored[field]);
    return parsed.success ? [[field, parsed.data]] : [];
  });
  return { ...persistedDefaults(), ...Object.fromEntries(usable) };
}
