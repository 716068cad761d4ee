import { selectThreadFeedConnected } from '@vorn/client-core/feed/messages-slice';
import { httpURL, wsBaseURL } from '@vorn/gateway-api/environments';
import { HttpError, parseErrorEnvelope } from '@vorn/gateway-api/http-error';
import type { BugReportPayload } from '@vorn/shared/bridge';
import type { AppState } from '../store/app-state';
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
