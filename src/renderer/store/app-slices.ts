import type { AppSlice, AppState } from './app-state';
import { createComposerSlice } from './composer/composer-slice';
import { createPromptsSlice } from './composer/prompts-slice';
import { createQueueEditorSlice } from './composer/queue-editor-slice';
import { createConnectionStatusSlice } from './gateway/connection-status-slice';
import { createTabsSlice } from './navigation/tabs-slice';
import { createBugReportSlice } from './notices/bug-report-slice';
import { createToastsSlice } from './notices/toasts-slice';
import { createChangelogSlice } from './settings/changelog-slice';
import { createOnboardingSlice } from './settings/onboarding-slice';
import { createSettingsSlice } from './settings/settings-slice';
import { createGitPanelSlice } from './side-panel/git-panel-slice';
import { createSidePanelSlice } from './side-panel/side-panel-slice';
import { createDirectoryUiSlice } from './sidebar/directory-ui-slice';
import { createLeftSidebarSlice } from './sidebar/left-sidebar-slice';
import { createSidebarTreeSlice } from './sidebar/sidebar-tree-slice';
import { createAuthSlice } from './sign-in/auth-slice';
import { createSessionSlice } from './sign-in/session-slice';
import { createThreadsSlice } from './threads/threads-slice';

/** The window's whole state as it is before anything was restored. */
export const appStoreInitializer: AppSlice<AppState> = (set, get) => ({
  ...createThreadsSlice(set, get),
  ...createDirectoryUiSlice(set, get),
  ...createGitPanelSlice(set, get),
  ...createTabsSlice(set, get),
  ...createAuthSlice(set, get),
  ...createSessionSlice(set, get),
  ...createComposerSlice(set, get),
  ...createQueueEditorSlice(set, get),
  ...createPromptsSlice(set, get),
  ...createToastsSlice(set, get),
  ...createSettingsSlice(set, get),
  ...createSidePanelSlice(set, get),
  ...createLeftSidebarSlice(set, get),
  ...createBugReportSlice(set, get),
  ...createOnboardingSlice(set, get),
  ...createSidebarTreeSlice(set, get),
  ...createChangelogSlice(set, get),
  ...createConnectionStatusSlice(set, get),
});
