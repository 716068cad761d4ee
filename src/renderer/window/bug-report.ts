import { httpURL } from '@vorn/gateway-api/environments';
import type { BugReportPayload } from '@vorn/shared/bridge';
import { getEnvironment } from '../store/gateway/environment';
import { httpLogSnapshot, recentHttpErrors } from '../store/gateway/http-call-log';
import { credential } from '../store/gateway/session-credential';

/** Writes what the window knows about its state into a file that the user chooses. */
export const saveBugReport = (note: string) => desktopBridge.saveBugReport(buildPayload(note));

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
