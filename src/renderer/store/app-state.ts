/*
 * Joins the slices into one flat state object and gives the type that they all share.
 * `appStoreInitializer` passes the same `set` and `get` to each creator and spreads the results,
 * so an action of one slice can read and change the fields of another. Because the result is flat,
 * two slices must not use the same field name: the later spread would silently replace the earlier
 * value. The creators run while the store is still being built, when `get()` returns undefined, so
 * they may call it inside their actions but not while creating their part.
 */
import { createStore, type StoreApi } from 'zustand/vanilla';
import { type BugReportSlice, createBugReportSlice } from './bug-report-slice';
import { type ComposerModelSlice, createComposerModelSlice } from './composer/composer-model-slice';
import { type ComposerSlice, createComposerSlice } from './composer/composer-slice';
import { createQueueEditorSlice, type QueueEditorSlice } from './composer/queue-editor-slice';
import { createPromptsSlice, type PromptsSlice } from './composer/visible-prompt-slice';
import { type ConnectionStatusSlice, createConnectionStatusSlice } from './gateway/connection-status-slice';
import { type AwaitedSavesSlice, createAwaitedSavesSlice } from './leaving/awaited-saves';
import { type ColumnsSlice, createColumnsSlice } from './navigation/columns-slice';
import { createTabsSlice, type TabsSlice } from './navigation/tabs-slice';
import { createToastsSlice, type ToastsSlice } from './notices/toasts-slice';
import { type ChangelogSlice, createChangelogSlice } from './settings/changelog-slice';
import { createDeviceCardsSlice, type DeviceCardsSlice } from './settings/device-cards-slice';
import { createOnboardingSlice, type OnboardingSlice } from './settings/onboarding-slice';
import { createSettingsSlice, type SettingsSlice } from './settings/settings-slice';
import { createGitPanelSlice, type GitPanelSlice } from './side-panel/git-panel-slice';
import { createSidePanelSlice, type SidePanelSlice } from './side-panel/side-panel-slice';
import { createLeftSidebarSlice, type LeftSidebarSlice } from './sidebar/left-sidebar-slice';
import { createNewProjectSlice, type NewProjectSlice } from './sidebar/new-project-slice';
import { createDirectoryUiSlice, type DirectoryUiSlice } from './sidebar/selected-project-slice';
import { createSidebarTreeSlice, type SidebarTreeSlice } from './sidebar/sidebar-tree-slice';
import { type AuthSlice, createAuthSlice } from './sign-in/auth-slice';
import { createSignOutSlice, type SignOutSlice } from './sign-in/sign-out-slice';
import { createThreadsSlice, type ThreadsSlice } from './threads/thread-actions-slice';
import { createUnsavedTextsSlice, type UnsavedTextsSlice } from './unsaved-texts/unsaved-texts-slice';

/** The window's own state and actions, which exist whether or not somebody is signed in. */
export interface AppState
  extends ThreadsSlice,
    DirectoryUiSlice,
    DeviceCardsSlice,
    GitPanelSlice,
    TabsSlice,
    AuthSlice,
    SignOutSlice,
    ComposerSlice,
    ComposerModelSlice,
    QueueEditorSlice,
    UnsavedTextsSlice,
    AwaitedSavesSlice,
    PromptsSlice,
    ToastsSlice,
    SettingsSlice,
    SidePanelSlice,
    LeftSidebarSlice,
    ColumnsSlice,
    BugReportSlice,
    OnboardingSlice,
    SidebarTreeSlice,
    NewProjectSlice,
    ChangelogSlice,
    ConnectionStatusSlice {}

/**
 * Merges a partial state at the top level, unless its second argument is true, which replaces
 * everything, actions included. Nested records are not merged: a slice that changes one entry of a
 * record has to spread the other entries itself, or they are lost.
 */
export type SetAppState = StoreApi<AppState>['setState'];
/**
 * Returns the state of the moment. Actions call it again after an await, since an object they read
 * earlier does not follow later changes.
 */
export type GetAppState = () => AppState;

/** One subject's share of the window's state: its fields, and the actions over them. */
export type AppSlice<Part> = (set: SetAppState, get: GetAppState) => Part;

/** The window's whole state as it is before anything was restored. */
export const appStoreInitializer: AppSlice<AppState> = (set, get) => ({
  ...createThreadsSlice(set, get),
  ...createDirectoryUiSlice(set, get),
  ...createDeviceCardsSlice(set, get),
  ...createGitPanelSlice(set, get),
  ...createTabsSlice(set, get),
  ...createAuthSlice(set, get),
  ...createSignOutSlice(set, get),
  ...createComposerSlice(set, get),
  ...createComposerModelSlice(set, get),
  ...createQueueEditorSlice(set, get),
  ...createUnsavedTextsSlice(set, get),
  ...createAwaitedSavesSlice(set, get),
  ...createPromptsSlice(set, get),
  ...createToastsSlice(set, get),
  ...createSettingsSlice(set, get),
  ...createSidePanelSlice(set, get),
  ...createLeftSidebarSlice(set, get),
  ...createColumnsSlice(set, get),
  ...createBugReportSlice(set, get),
  ...createOnboardingSlice(set, get),
  ...createSidebarTreeSlice(set, get),
  ...createNewProjectSlice(set, get),
  ...createChangelogSlice(set, get),
  ...createConnectionStatusSlice(set, get),
});

/**
 * Builds a separate store on each call, without the React hook that `useStore` has. It runs the
 * same initializer, so both begin with the same fields and actions, but a change in one does not
 * show in the other.
 */
export const createAppStore = () => createStore<AppState>()(appStoreInitializer);
