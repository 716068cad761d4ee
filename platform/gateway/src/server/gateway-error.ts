interface More {
  /** Whether the same request may succeed later. */
  retryable?: boolean;
  retryAfterSeconds?: number | null;
}

/** An error that refuses a request. Clients show the message and react to the code. */
export class GatewayError extends Error {
  readonly retryable: boolean;
  readonly retryAfterSeconds: number | null;

  /** Without a code, the answer has no error envelope, like one from a proxy in front of a gateway. */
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
