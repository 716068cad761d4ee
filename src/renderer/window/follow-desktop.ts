import type { TrayAction } from '@vorn/shared/bridge';
import { useStore } from '../store/app-store';
import { goToThread } from '../store/navigation/go-to-thread';
import { NEW_WORKSPACE } from '../store/navigation/tab';

/** Does what the application's menu, its tray and its notifications ask of the window. Returns what ends that. */
export function followDesktop(): () => void {
  const app = useStore.getState;
  const openThread = (threadId: string) => void goToThread(threadId, app);
  const openSettings = () => app().openPage({ type: 'settings', tab: 'settings' });
  const obey = (action: TrayAction) => {
    if (action.type === 'open-thread') openThread(action.id);
    if (action.type === 'new-thread') app().openPage({ type: 'newThread' });
    if (action.type === 'open-settings') openSettings();
  };
  const removals = [
    desktopBridge.onMenuNewThread(() => app().switchWorkspace(NEW_WORKSPACE)),
    desktopBridge.onMenuNewTab(() => app().openNewThreadTab()),
    desktopBridge.onMenuCloseTab(() => app().closeTabInView()),
    desktopBridge.onMenuNavigateBack(() => app().navigateBack()),
    desktopBridge.onMenuNavigateForward(() => app().navigateForward()),
    desktopBridge.onMenuToggleSettings(() =>
      app().appView?.type === 'settings' ? app().navigateBackToApp() : openSettings(),
    ),
    desktopBridge.onMenuSignOut(() => app().logout()),
    desktopBridge.onTrayAction(obey),
    desktopBridge.onSystemNotificationClicked(({ threadId }) => openThread(threadId)),
  ];
  void desktopBridge.takePendingTrayActions().then((actions) => actions.forEach(obey));
  return () => removals.forEach((remove) => void remove());
}
