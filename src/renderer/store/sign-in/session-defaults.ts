import { composerSessionDefaults } from '../composer/composer-slice';
import { queueEditorSessionDefaults } from '../composer/queue-editor-slice';
import { tabsSessionDefaults } from '../navigation/tabs-slice';
import { onboardingSessionDefaults } from '../settings/onboarding-slice';
import { gitPanelSessionDefaults } from '../side-panel/git-panel-slice';
import { sidePanelSessionDefaults } from '../side-panel/side-panel-slice';
import { directoryUiSessionDefaults } from '../sidebar/directory-ui-slice';
import { sidebarTreeSessionDefaults } from '../sidebar/sidebar-tree-slice';
import { threadsSessionDefaults } from '../threads/threads-slice';

/** All that belongs to whoever is signed in, as it is while nobody is. */
export const sessionStateDefaults = () => ({
  isAuthenticated: false,
  initialDataLoaded: false,
  ...composerSessionDefaults(),
  ...directoryUiSessionDefaults(),
  ...gitPanelSessionDefaults(),
  ...onboardingSessionDefaults(),
  ...queueEditorSessionDefaults(),
  ...sidePanelSessionDefaults(),
  ...sidebarTreeSessionDefaults(),
  ...tabsSessionDefaults(),
  ...threadsSessionDefaults(),
});
