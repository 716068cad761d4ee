import { selectThreadFeedConnected } from '@vorn/client-core/feed/messages-slice';
import { httpURL, wsBaseURL } from '@vorn/gateway-api/environments';
import { HttpError, parseErrorEnvelope } from '@vorn/gateway-api/http-error';
import type { BugReportPayload, BugReportSaveResult } from '@vorn/shared/bridge';
import type { AppState } from '../store/app-state';
import { useStore } from '../store/app-store';
import { getEnvironment } from '../store/gateway/environment';
import { httpLogSnapshot, recentHttpErrors } from '../store/gateway/http-call-log';
import { credential } from '../store/gateway/session-credential';
import { holdWindowFor } from '../store/leaving/awaited-saves';
import { currentRuntime } from '../store/session/running-session';
import { rendererLogSnapshot } from './log-capture';

type BugReportSnapshot = ReturnType<typeof collectStoreSnapshot>;

export interface BugReportArgs {
  note: string;
  snapshot: BugReportSnapshot;
  includeScreenshot: boolean;
}

/** What the window knows of its connection and its threads: no titles, no texts. */
export function collectStoreSnapshot({ environment, currentThreadId }: AppState) {
  const session = currentRuntime()?.store.getState();
  const feeds: ReadonlyMap<string, boolean> = session?.threadFeedConnected ?? new Map();
  return {
    environment,
    serverURLs: { http: httpURL(environment), ws: wsBaseURL(environment) },
    connection: {
      notificationsConnected: session?.notificationConnected ?? false,
      statusMessage: session?.statusMessage ?? null,
      navigatorOnline: navigator.onLine,
    },
    currentTaskId: currentThreadId, // the gateway looks for it under this name
    threads:
      session?.threads.map(({ id, status, projectId }) => ({
        ...{ id, status, projectId },
        hasOpenFeed: feeds.has(id),
        feedConnected: selectThreadFeedConnected(session, id),
      })) ?? [],
    openThreadFeedIds: [...feeds.keys()],
  };
}

/** Adds the current logs to a report. */
export const buildPayload = (args: BugReportArgs): BugReportPayload => ({
  ...args,
  rendererLog: rendererLogSnapshot(),
  httpLog: httpLogSnapshot(),
  recentErrors: recentHttpErrors(),
});

/** Writes the report into a file that the user chooses. */
export const saveBugReport = (args: BugReportArgs) => desktopBridge.saveBugReport(buildPayload(args));

/** Sends the report to the gateway. Returns the number and address under which it is found there. */
export async function uploadBugReport(args: BugReportArgs): Promise<{ identifier: string; url: string }> {
  const upload = desktopBridge.uploadBugReport({
    payload: buildPayload(args),
    baseURL: httpURL(getEnvironment()),
    authToken: credential.current() ?? '',
  });
  void holdWindowFor(upload, { text: args.note, threadId: null });
  const result = await upload;
  if (result.ok) return { identifier: result.identifier, url: result.url };
  if ('error' in result) throw new Error(result.error);
  throw new HttpError(result.status, parseErrorEnvelope(result.body), result.traceId);
}

/** Saves the report, and tells the user how that went. `area` begins the lines of the log. */
export async function runSaveBugReportWithToast(args: BugReportArgs, area = 'bugreport'): Promise<BugReportSaveResult> {
  const { addToast } = useStore.getState();
  const toast = { type: 'info', outlivesSession: true } as const; // the file remains after a sign-out
  let result: BugReportSaveResult;
  try {
    result = await saveBugReport(args);
  } catch (error) {
    console.error(`[${area}] save threw:`, error);
    addToast({ ...toast, type: 'error', title: 'Failed to save bug report' });
    return { saved: false, error: error instanceof Error ? error.message : String(error) };
  }
  if (result.saved) {
    const { path } = result;
    const onClick = () => void desktopBridge.showItemInFolder(path);
    addToast({ ...toast, title: 'Bug report saved', description: path, onClick });
  } else if (result.error) {
    console.error(`[${area}] save failed:`, result.error);
    addToast({ ...toast, type: 'error', title: 'Failed to save bug report', description: result.error });
  }
  return result;
}

/** For screens without the dialog: saves a report with a picture of them. */
export async function runReportIssue() {
  const snapshot = collectStoreSnapshot(useStore.getState());
  await runSaveBugReportWithToast({ note: '', snapshot, includeScreenshot: true }, 'runReportIssue');
}

/** Resolves when the latest changes are on the screen. Hidden windows draw nothing, so it waits for 100 ms at most. */
export const nextPaint = () =>
  new Promise<void>((painted) => {
    setTimeout(painted, 100);
    requestAnimationFrame(() => requestAnimationFrame(() => painted()));
  });
