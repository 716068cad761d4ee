import { httpURL } from '@vorn/gateway-api/environments';
import type { BugReportPayload } from '@vorn/shared/bridge';
import { useStore } from '../store/app-store';
import { getEnvironment } from '../store/gateway/environment';
import { httpLogSnapshot, recentHttpErrors } from '../store/gateway/http-call-log';
import { credential } from '../store/gateway/session-credential';

/** Writes what the window knows about its state into a file that the user chooses. */
export const saveBugReport = (note: string) => desktopBridge.saveBugReport(buildPayload(note));

/** Saves one without asking, and says where. */
export async function runReportIssue() {
  const { addToast } = useStore.getState();
  const toast = { type: 'info', outlivesSession: true } as const;
  try {
    const result = await saveBugReport('');
    if (result.saved) {
      const reveal = () => void desktopBridge.showItemInFolder(result.path);
      addToast({ ...toast, title: 'Bug report saved', description: result.path, onClick: reveal });
      return;
    }
    if (!result.error) return; // the user has closed the dialog
    console.error('[runReportIssue] save failed:', result.error);
  } catch (error) {
    console.error('[runReportIssue] save threw:', error);
  }
  addToast({ ...toast, title: 'Failed to save bug report', type: 'error' });
}

/** Sends the same to the gateway. */
export const uploadBugReport = (note: string) =>
  desktopBridge.uploadBugReport({
    payload: buildPayload(note),
    baseURL: httpURL(getEnvironment()),
    authToken: credential.current() ?? '',
  });

const buildPayload = (note: string): BugReportPayload => ({
  note: note.trim(),
  snapshot: { environment: getEnvironment() },
  rendererLog: '',
  httpLog: httpLogSnapshot(),
  recentErrors: recentHttpErrors(),
  includeScreenshot: true,
});
