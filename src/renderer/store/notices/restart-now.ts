/*
 * Makes the button that lets a toast restart the app into a staged update, reporting a failed
 * install through `notifyError`.
 */
import type { GetAppState } from '../app-state';
import type { ToastAction } from './toasts-slice';

/** Installs the update that was downloaded. */
export const restartNow = (getAppState: GetAppState): ToastAction => ({
  label: 'Restart now',
  onClick: () =>
    void desktopBridge
      .quitAndInstallUpdate()
      .catch((error) => getAppState().notifyError('quitAndInstallUpdate', error, 'The update could not be installed.')),
});
