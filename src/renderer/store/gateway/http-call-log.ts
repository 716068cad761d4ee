import type { HttpCallRecord } from '@vorn/gateway-api/rest-client';

const MAX_ENTRIES = 1000;

interface LoggedCall extends Omit<HttpCallRecord, 'status' | 'error'> {
  status: number | 'NETWORK_ERROR';
  /** Only the error's text: the error itself would keep everything that it refers to in memory. */
  error?: string;
  at: Date;
}

const calls: LoggedCall[] = [];

/** Keeps the window's latest calls for problem reports. */
export function logCall({ status, error, ...call }: HttpCallRecord) {
  calls.push({
    ...call,
    status: status ?? 'NETWORK_ERROR',
    error: error instanceof Error ? error.message : error === undefined ? undefined : String(error),
    at: new Date(),
  });
  if (calls.length > MAX_ENTRIES) calls.shift();
}

/** One line for each call, the oldest first. */
export function httpLogSnapshot(): string {
  return calls
    .map(({ at, method, url, status, durationMs, attempt, traceId, error }) => {
      const line = [at.toISOString(), method, withoutQuery(url), status, `(${Math.round(durationMs)}ms)`];
      if (attempt > 1) line.push(`attempt=${attempt}`);
      if (traceId) line.push(`trace=${traceId}`);
      if (error !== undefined) line.push(`err=${JSON.stringify(error)}`);
      return line.join(' ');
    })
    .join('\n');
}

/** Returns the latest calls that the gateway answered with an error, the oldest first, in the form of a problem report. */
export function recentHttpErrors(limit = 10) {
  return calls
    .filter(({ status }) => typeof status === 'number' && status >= 400)
    .slice(-limit)
    .map(({ method, url, status, durationMs, traceId, at }) => ({
      method,
      url: withoutQuery(url),
      status,
      duration_ms: Math.round(durationMs),
      trace_id: traceId,
      at: at.toISOString(),
    }));
}

/** Removes the query, which may have what the user typed. */
function withoutQuery(url: string) {
  if (!URL.canParse(url)) return url;
  const { origin, pathname } = new URL(url);
  return origin + pathname;
}
