import type { TrayAction } from '@vorn/shared/bridge';
import { useEffect } from 'react';
import { isWindowCovered } from '../keys/window-keys';
import { useStore } from '../store/app-store';
import { goToThread } from '../store/navigation/go-to-thread';
import { NEW_WORKSPACE } from '../store/navigation/tab';
import { useStage } from '../store/sign-in/stage';

/** While nobody is signed in, the window does nothing of this. */
export function useDesktopCommands() {
  const isSignedIn = useStage() === 'ready';
  useEffect(() => (isSignedIn ? followDesktop() : undefined), [isSignedIn]);
  // Also while the window loads, or is locked since its version is outdated: no button does that there.
  const signOut = useStore((state) => (state.isAuthenticated ? state.signOut : undefined));
  useEffect(() => signOut && desktopBridge.onMenuSignOut(signOut), [signOut]);
}

/** Does what the application's menu, tray and notifications ask of the window. Returns a function that stops this. */
export function followDesktop(): () => void {
  const app = useStore.getState;
  const openSettings = () => app().openPage({ type: 'settings', tab: 'settings' });
  const toggleSettings = () => (app().appView?.type === 'settings' ? app().navigateBackToApp() : openSettings());
  const obey = (action: TrayAction) => {
    if (action.type === 'open-thread') app().openPage({ type: 'thread', id: action.id });
    if (action.type === 'new-thread') app().openPage({ type: 'newThread' });
    if (action.type === 'open-settings') openSettings();
  };
  /** Skips a command while a dialog covers the window: the user must see what it does. */
  const inView = (act: () => void) => () => {
    if (!isWindowCovered()) act();
  };
  const removals = [
    desktopBridge.onMenuNewThread(inView(() => app().switchWorkspace(NEW_WORKSPACE))),
    desktopBridge.onMenuNewTab(inView(() => app().openNewThreadTab())),
    desktopBridge.onMenuCloseTab(inView(() => app().closeTabInView())),
    desktopBridge.onMenuNavigateBack(inView(() => app().navigateBack())),
    desktopBridge.onMenuNavigateForward(inView(() => app().navigateForward())),
    desktopBridge.onMenuToggleSettings(inView(toggleSettings)),
    desktopBridge.onTrayAction(obey),
    desktopBridge.onSystemNotificationClicked(({ threadId }) => void goToThread(threadId, app)),
  ];
  void desktopBridge.takePendingTrayActions().then((actions) => actions.forEach(obey));
  return () => removals.forEach((remove) => void remove());
}
