import type { StoreApi } from 'zustand/vanilla';
import type { ComposerSlice } from './composer/composer-slice';
import type { PromptsSlice } from './composer/prompts-slice';
import type { QueueEditorSlice } from './composer/queue-editor-slice';
import type { ConnectionStatusSlice } from './gateway/connection-status-slice';
import type { TabsSlice } from './navigation/tabs-slice';
import type { BugReportSlice } from './notices/bug-report-slice';
import type { ToastsSlice } from './notices/toasts-slice';
import type { ChangelogSlice } from './settings/changelog-slice';
import type { OnboardingSlice } from './settings/onboarding-slice';
import type { SettingsSlice } from './settings/settings-slice';
import type { GitPanelSlice } from './side-panel/git-panel-slice';
import type { SidePanelSlice } from './side-panel/side-panel-slice';
import type { DirectoryUiSlice } from './sidebar/directory-ui-slice';
import type { LeftSidebarSlice } from './sidebar/left-sidebar-slice';
import type { SidebarTreeSlice } from './sidebar/sidebar-tree-slice';
import type { AuthSlice } from './sign-in/auth-slice';
import type { SessionSlice } from './sign-in/session-slice';
import type { ThreadsSlice } from './threads/threads-slice';

/** What the window knows and does, whoever is signed in. */
export interface AppState
  extends ThreadsSlice,
    DirectoryUiSlice,
    GitPanelSlice,
    TabsSlice,
    AuthSlice,
    SessionSlice,
    ComposerSlice,
    QueueEditorSlice,
    PromptsSlice,
    ToastsSlice,
    SettingsSlice,
    SidePanelSlice,
    LeftSidebarSlice,
    BugReportSlice,
    OnboardingSlice,
    SidebarTreeSlice,
    ChangelogSlice,
    ConnectionStatusSlice {}

export type SetAppState = StoreApi<AppState>['setState'];
export type GetAppState = () => AppState;

/** One subject's share of the window's state: its fields, and the actions over them. */
export type AppSlice<Part> = (set: SetAppState, get: GetAppState) => Part;
