interface More {
  /** Whether the same request may succeed later. */
  retryable?: boolean;
  retryAfterSeconds?: number | null;
}

/** Refuses a request: the client shows the message and acts on the code. */
export class GatewayError extends Error {
  readonly retryable: boolean;
  readonly retryAfterSeconds: number | null;

  /** Without a code the answer has no error envelope, as when something before the gateway refuses. */
  constructor(
    readonly status: number,
    readonly code: string | null,
    message: string,
    { retryable = false, retryAfterSeconds = null }: More = {},
  ) {
    super(message);
    this.retryable = retryable;
    this.retryAfterSeconds = retryAfterSeconds;
  }
}
