import { isCreateReasoningKey } from '@vorn/gateway-api/composer-key';
import { getDefaultEnvironment, getReachableEnvironments } from '@vorn/gateway-api/environments';
import { quick } from '@vorn/gateway-api/quick-schema';
import { z } from '@vorn/gateway-api/z';
import type { AppState } from '../app-state';
import { HOME } from '../navigation/pages';
import { NEW_WORKSPACE } from '../navigation/tab';
import { DEFAULT_COHORT } from '../settings/settings-slice';
import { SIDE_PANEL_DEFAULT_VIEWPORT_FRACTION } from '../side-panel/side-panel-width';
import { LEFT_SIDEBAR_DEFAULT_WIDTH } from '../sidebar/left-sidebar-slice';
import { appView, overview, panelTabs, tab, tabGroup } from './navigation-shapes';

const text = z.string();
const byKey = <Value>(value: z.ZodType<Value>) => z.record(text, value);

/** What the window remembers, and what each field must look like to be of use. */
const persistedFields = {
  tabs: z.array(tab),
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
  colorSchemeOverride: z.enum(['system', 'light', 'dark']),
  defaultWorkdir: text.nullable(),
  environment: z.enum(getReachableEnvironments()),
  sidebarView: z.enum(['active', 'archived']),
  sidebarGroupBy: z.enum(['projects', 'updated']),
  sidebarLayoutByScope: byKey(z.object({ order: z.array(text), collapsed: z.array(text) })),
  leftSidebarWidth: z.number(),
  leftSidebarCollapsed: z.boolean(),
  lastProjectId: text.nullable(),
  projectMru: z.array(text.nullable()),
  onboardingByUser: byKey(z.boolean()),
  updateCohort: z.enum(['prod', 'staging']),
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
const FIELDS = Object.keys(persistedFields) as PersistedField[];
export type PersistedState = Pick<AppState, PersistedField>;

export const navPersistDefaults = () => ({
  tabs: [],
  selectedTabId: null,
  tabGroupsByKey: {},
  activeTabGroupKey: NEW_WORKSPACE,
  selectedWorkspaceId: null,
  appView: HOME,
  navStateScope: null,
  sidePanelOpen: false,
  sidePanelWidthFraction: SIDE_PANEL_DEFAULT_VIEWPORT_FRACTION,
  sidePanelTabsByWorkspace: {},
  sidePanelOverviewByWorkspace: {},
});

export const persistedDefaults = (): PersistedState => ({
  ...navPersistDefaults(),
  colorSchemeOverride: 'system',
  defaultWorkdir: null,
  environment: getDefaultEnvironment(),
  sidebarView: 'active',
  sidebarGroupBy: 'projects',
  sidebarLayoutByScope: {},
  leftSidebarWidth: LEFT_SIDEBAR_DEFAULT_WIDTH,
  leftSidebarCollapsed: false,
  lastProjectId: null,
  projectMru: [],
  onboardingByUser: {},
  updateCohort: DEFAULT_COHORT,
  threadNotifications: false,
  systemNotifications: false,
  fileAutoSave: false,
  workspaceScopedTabs: false,
  compactTerminalCalls: true,
  enableThinkingBySlot: {},
  reasoningEffortBySlot: {},
  reasoningProBySlot: {},
});

export function isKeptAlike(state: AppState, other: AppState): boolean {
  return FIELDS.every((field) => state[field] === other[field]);
}

/** Tabs mean nothing without their groups, their kind and their project. */
const NAVIGATION: readonly PersistedField[] = [
  ...(Object.keys(navPersistDefaults()) as PersistedField[]),
  'workspaceScopedTabs',
  'lastProjectId',
];

/** What the window has changed of what is kept. */
export function keptChanges(state: AppState, before: AppState): Partial<PersistedState> {
  const changed = FIELDS.filter((field) => state[field] !== before[field]);
  const hasMoved = changed.some((field) => NAVIGATION.includes(field));
  const record = partialize(state);
  return Object.fromEntries((hasMoved ? [...changed, ...NAVIGATION] : changed).map((field) => [field, record[field]]));
}

export function partialize(state: AppState): PersistedState {
  const record = Object.fromEntries(FIELDS.map((field) => [field, state[field]])) as unknown as PersistedState;
  return {
    ...record,
    enableThinkingBySlot: createScopeOnly(state.enableThinkingBySlot),
    reasoningEffortBySlot: createScopeOnly(state.reasoningEffortBySlot),
    reasoningProBySlot: createScopeOnly(state.reasoningProBySlot),
  };
}

/** The choices for new threads. Those made in a thread end with the window. */
function createScopeOnly<Value>(bySlot: Readonly<Record<string, Value>>): Record<string, Value> {
  return Object.fromEntries(Object.entries(bySlot).filter(([key]) => isCreateReasoningKey(key)));
}

/** What is missing in the stored record, or is of no use, is as in a new window. */
export function repaired(stored: Readonly<Record<string, unknown>>): PersistedState {
  const usable = FIELDS.filter((field) => quick<unknown>(persistedFields[field]).safeParse(stored[field]).success);
  return { ...persistedDefaults(), ...Object.fromEntries(usable.map((field) => [field, stored[field]])) };
}
