import { isAbortError } from './abort';
import { type Clock, sleep, systemClock } from './clock';
import { HttpError, isTransientHttpError } from './http-error';

/** What follows a failed attempt: null gives up. */
export type RetryDecision = { delayMs: number; requireOnline?: boolean } | null;

/** Resolves true once the network is up and false after `timeoutMs`; rejects with the abort error. */
export type WaitForOnline = (timeoutMs: number, signal?: AbortSignal) => Promise<boolean>;

export interface RetryOptions {
  /** The maximum number of attempts, including the first. */
  attempts: number;
  /** The time in which new attempts may start. One that has started is not interrupted. */
  budgetMs: number;
  signal?: AbortSignal;
  classify(error: unknown, attempt: number): RetryDecision;
  waitOnline: WaitForOnline;
  clock?: Clock;
}

const BACKOFF_BASE_MS = 250;
const BACKOFF_MAX_MS = 2000;

export const CALL_RETRY = { attempts: 3, budgetMs: 5000 };
export const UPLOAD_RETRY = { attempts: 3, budgetMs: 30_000 };
/** More patient than other calls, since people can't repeat exactly what they said. */
export const TRANSCRIPTION_RETRY = { attempts: 5, budgetMs: 60_000 };
/** For what is read from a device. Its changes are sent only once. */
export const DEVICE_READ_RETRY = { idempotent: true, attempts: 20, budgetMs: 60_000 };

/** Repeats the call until it succeeds, and fails with the last attempt's error. */
export async function withRetry<T>(call: (attempt: number) => Promise<T>, options: RetryOptions): Promise<T> {
  const { attempts, budgetMs, signal, classify, waitOnline, clock = systemClock } = options;
  const deadline = clock.monotonicNow() + budgetMs;
  for (let attempt = 1; ; attempt++) {
    try {
      return await call(attempt);
    } catch (error) {
      const decision = attempt < attempts ? classify(error, attempt) : null;
      const fitsBudget = () => decision !== null && decision.delayMs < deadline - clock.monotonicNow();
      if (!decision || !fitsBudget()) throw error;
      if (decision.requireOnline) {
        await waitOnline(deadline - clock.monotonicNow(), signal);
        if (!fitsBudget()) throw error;
      }
      if (decision.delayMs > 0) await sleep(decision.delayMs, signal, clock);
    }
  }
}

/** The wait after attempt n: doubles from half a second to two, and is random so that clients don't all retry at once. */
export function backoffDelay(attempt: number, random = Math.random) {
  return Math.min(BACKOFF_BASE_MS * 2 ** attempt, BACKOFF_MAX_MS) * (0.5 + random());
}

export function classifyHttpRetry(
  error: unknown,
  attempt: number,
  idempotent: boolean,
  random = Math.random,
): RetryDecision {
  if (!idempotent || isAbortError(error)) return null;
  if (error instanceof HttpError) return retryOfReply(error, attempt, random);
  return { delayMs: 0, requireOnline: true };
}

/** An upload may be repeated although it is a POST: a blob that is stored twice harms nobody. */
export function classifyUploadRetry(error: unknown, attempt: number, random = Math.random): RetryDecision {
  if (isAbortError(error)) return null;
  if (error instanceof HttpError) return retryOfReply(error, attempt, random);
  return { delayMs: backoffDelay(attempt, random), requireOnline: true };
}

function retryOfReply(error: HttpError, attempt: number, random: () => number): RetryDecision {
  if (!isTransientHttpError(error)) return null;
  return { delayMs: error.retryAfterMs ?? backoffDelay(attempt, random) };
}
