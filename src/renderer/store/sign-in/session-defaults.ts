import type { AppState } from '../app-state';
import { bugReportSessionDefaults } from '../bug-report-slice';
import { composerModelSessionDefaults } from '../composer/composer-model-slice';
import { composerSessionDefaults } from '../composer/composer-slice';
import { queueEditorSessionDefaults } from '../composer/queue-editor-slice';
import { promptsSessionDefaults } from '../composer/visible-prompt-slice';
import type { ConnectionStatusSlice } from '../gateway/connection-status-slice';
import { awaitedSavesSessionDefaults } from '../leaving/awaited-saves';
import { tabsSessionDefaults } from '../navigation/tabs-slice';
import type { ToastsSlice } from '../notices/toasts-slice';
import type { ChangelogSlice } from '../settings/changelog-slice';
import { deviceCardsSessionDefaults } from '../settings/device-cards-slice';
import { onboardingSessionDefaults } from '../settings/onboarding-slice';
import type { SettingsSlice } from '../settings/settings-slice';
import { gitPanelSessionDefaults } from '../side-panel/git-panel-slice';
import { sidePanelSessionDefaults } from '../side-panel/side-panel-slice';
import type { LeftSidebarSlice } from '../sidebar/left-sidebar-slice';
import { newProjectSessionDefaults } from '../sidebar/new-project-slice';
import { directoryUiSessionDefaults } from '../sidebar/selected-project-slice';
import { sidebarTreeSessionDefaults } from '../sidebar/sidebar-tree-slice';
import { threadsSessionDefaults } from '../threads/thread-actions-slice';
import { unsavedTextsSessionDefaults } from '../unsaved-texts/unsaved-texts-slice';

/** The fields that stay when the user signs out, whoever comes next. */
type Staying =
  | keyof (ChangelogSlice & ConnectionStatusSlice & LeftSidebarSlice & SettingsSlice & ToastsSlice)
  | 'bugReportOpen'
  | 'chatComposerFocusGeneration'
  | 'enableThinkingBySlot'
  | 'lastProjectId'
  | 'latestColumn'
  | 'loginStage'
  | 'onboardingByUser'
  | 'projectMru'
  | 'reasoningEffortBySlot'
  | 'reasoningProBySlot'
  | 'sidebarLayoutByScope'
  | 'sidePanelOpen'
  | 'sidePanelResizing'
  | 'sidePanelWidthFraction';

/** The fields that are reset with the user: all others except the actions. */
type Leaving = {
  [Field in Exclude<keyof AppState, Staying> as AppState[Field] extends (...args: never[]) => unknown
    ? never
    : Field]: AppState[Field];
};

/** Returns these fields as they are while nobody is signed in. */
export const sessionStateDefaults = (): Leaving => ({
  isAuthenticated: false,
  initialDataLoaded: false,
  isSignInInDoubt: false,
  ...awaitedSavesSessionDefaults(),
  ...bugReportSessionDefaults(),
  ...composerModelSessionDefaults(),
  ...composerSessionDefaults(),
  ...deviceCardsSessionDefaults(),
  ...directoryUiSessionDefaults(),
  ...gitPanelSessionDefaults(),
  ...newProjectSessionDefaults(),
  ...onboardingSessionDefaults(),
  ...promptsSessionDefaults(),
  ...queueEditorSessionDefaults(),
  ...sidePanelSessionDefaults(),
  ...sidebarTreeSessionDefaults(),
  ...tabsSessionDefaults(),
  ...threadsSessionDefaults(),
  ...unsavedTextsSessionDefaults(),
});
