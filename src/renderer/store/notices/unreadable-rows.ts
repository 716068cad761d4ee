import { counted } from '@vorn/client-core/text/counted';
import type { GetAppState } from '../app-state';
import { restartNow } from './restart-now';
import type { Toast } from './toasts-slice';

/** Returns what tells the user that rows of a list could not be read. An update may help, if one is ready. */
export function unreadableRowsToast(getAppState: GetAppState, label: string, count: number): Toast {
  const version = getAppState().updateReadyVersion;
  return {
    id: `parseList:${label}`,
    title: `${counted(count, label)} couldn’t be displayed`,
    type: 'warning',
    ...(version === null
      ? { description: 'Try updating your app, or file a bug report if the issue persists.' }
      : {
          description: `An update to ${version} is staged — restart to install.`,
          actions: [restartNow(getAppState)],
        }),
  };
}
