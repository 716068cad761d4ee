import { cutShort } from './cut-short';
import { notifyAccountDisabled, notifyClientRetired } from './lockout-signals';
import { z } from './z';

const ErrorEnvelopeSchema = z.object({
  detail: z.object({
    code: z.string(),
    message: z.string(),
    retryable: z.boolean(),
    details: z.record(z.string(), z.unknown()).optional().catch(undefined),
  }),
});

/** What the gateway says about a failed call: the "detail" of the reply's body. */
export type ErrorEnvelope = z.infer<typeof ErrorEnvelopeSchema>['detail'];

/** The reply to one attempt at a call. */
export interface AttemptResponse {
  status: number;
  /** The body read as JSON; null when it is empty or no JSON. */
  body: unknown;
  header(name: string): string | null;
}

/** Every failed call to the gateway that got a reply ends as this error. */
export class HttpError extends Error {
  override readonly name = 'HttpError';
  /** Null when the reply carried no error envelope, as from a proxy on the way. */
  readonly code: string | null;
  readonly retryable: boolean;
  readonly details: Record<string, unknown> | null;

  constructor(
    readonly status: number,
    envelope: ErrorEnvelope | null,
    readonly traceId: string | null,
    readonly retryAfterMs: number | null = null,
  ) {
    super(envelope?.message ?? `HTTP ${status}`);
    this.code = envelope?.code ?? null;
    this.retryable = envelope?.retryable ?? false;
    this.details = envelope?.details ?? null;
  }
}

/** The gateway's error codes that the client acts on. */
export const ErrorCode = {
  Unauthorized: 'UNAUTHORIZED',
  PaymentRequired: 'PAYMENT_REQUIRED',
  RateLimited: 'RATE_LIMITED',
  ThreadNotFound: 'THREAD_NOT_FOUND',
  PromptAlreadyAnswered: 'PROMPT_ALREADY_ANSWERED',
  ConcurrencyLimitReached: 'CONCURRENCY_LIMIT_REACHED',
  QuotaExhausted: 'QUOTA_EXHAUSTED',
  ModelNotFound: 'MODEL_NOT_FOUND',
  PlanRequiresAuto: 'PLAN_REQUIRES_AUTO',
  VisionNotSupported: 'VISION_NOT_SUPPORTED',
  ClientRetired: 'CLIENT_RETIRED',
  AccountDisabled: 'ACCOUNT_DISABLED',
  DeviceOffline: 'DEVICE_OFFLINE',
  OperationUnsupported: 'OPERATION_UNSUPPORTED',
  FileNotFound: 'FILE_NOT_FOUND',
  NotAFile: 'NOT_A_FILE',
  FileTooLarge: 'FILE_TOO_LARGE',
} as const;
export type ErrorCode = (typeof ErrorCode)[keyof typeof ErrorCode];

const COPY = new Map<string, string>([
  [ErrorCode.PaymentRequired, "You've reached your plan's usage limit."],
  [ErrorCode.RateLimited, 'Too many requests — try again later.'],
  [ErrorCode.ThreadNotFound, 'This thread no longer exists.'],
  [ErrorCode.ConcurrencyLimitReached, 'Too many threads running. Cancel one to start another.'],
  [ErrorCode.ModelNotFound, 'The selected model is no longer available. Switch to another.'],
  [ErrorCode.PlanRequiresAuto, 'Switch to Auto to continue.'],
  [ErrorCode.VisionNotSupported, "The selected model doesn't support images. Switch to one that does."],
]);

/** The client's own words for an error code, or null when it has none. */
export function errorCodeCopy(code: string | null): string | null {
  return COPY.get(code ?? '') ?? null;
}

export function parseErrorEnvelope(body: unknown): ErrorEnvelope | null {
  return ErrorEnvelopeSchema.safeParse(body).data?.detail ?? null;
}

/** Returns milliseconds, or null if the header isn't a number of seconds but, for example, a date. */
export function parseRetryAfter(header: string | null): number | null {
  const seconds = Number.parseInt(header ?? '', 10);
  return seconds >= 0 ? seconds * 1000 : null;
}

/** The error for a failed reply. A reply that locks the client out also raises the signal for it. */
export function restError(response: AttemptResponse): HttpError {
  const error = new HttpError(
    response.status,
    parseErrorEnvelope(response.body),
    response.header('x-trace-id'),
    parseRetryAfter(response.header('retry-after')),
  );
  if (error.code === ErrorCode.ClientRetired) notifyClientRetired(error.details);
  if (error.code === ErrorCode.AccountDisabled) notifyAccountDisabled();
  return error;
}

export function restErrorFromText(status: number, bodyText: string, header: AttemptResponse['header']): HttpError {
  return restError({ status, body: parseJson(bodyText), header });
}

/** Null for a text that is not JSON. */
export function parseJson(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return null;
  }
}

export function isErrorCode(error: unknown, code: ErrorCode): error is HttpError {
  return error instanceof HttpError && error.code === code;
}

/** Whether the same request may succeed later. Without an error envelope, only a status from 500 to 599 counts. */
export function isTransientHttpError(error: unknown): boolean {
  if (!(error instanceof HttpError)) return false;
  return error.retryable || (error.code === null && error.status >= 500 && error.status <= 599);
}

/** What people read when no answer came, or none of the gateway's. The words of browsers and Node.js say nothing to them. */
export const UNREACHABLE = "The gateway can't be reached.";

/** The text to show for a failure: the gateway's own words, never a bare status. */
export function errorMessage(error: unknown, fallback: string): string {
  return error instanceof HttpError && error.code !== null ? cutShort(error.message) : fallback;
}

export function statusOf(error: unknown): number | null {
  const status = (error as { status?: unknown } | null | undefined)?.status;
  return typeof status === 'number' ? status : null;
}
