import { type GatewaySession, openSession, type SessionOptions } from './gateway-session';

export type LinkEvent =
  | { type: 'state.connecting' | 'state.registered' }
  | { type: 'state.disconnected'; reason: string }
  | { type: 'state.parked'; cause: string };

interface LinkOptions extends Pick<SessionOptions, 'silenceMs' | 'answerMs' | 'log'> {
  firstRetryMs: number;
  report(event: LinkEvent): void;
}

const LONGEST_RETRY_MS = 30_000;
/** Codes that refuse the token. Only a new token or a kick leads to another attempt. */
const REFUSALS = new Set([4001, 4003]);

/** Keeps this machine connected to the gateway. Reconnects after increasing delays, but not while parked. */
export class GatewayLink {
  #phase: 'apart' | 'registered' | 'parked' = 'apart';
  #target: { url: string; token: string } | null = null;
  #session: GatewaySession | null = null;
  #retry: ReturnType<typeof setTimeout> | undefined;
  #retryMs: number;

  constructor(private readonly options: LinkOptions) {
    this.#retryMs = options.firstRetryMs;
  }

  /** Sets the address and the token, and connects. While parked, it only remembers them. */
  configure(url: string, token: string): void {
    this.#target = { url, token };
    if (this.#phase !== 'parked') this.#connect();
  }

  /** Checks the connection or connects again, even if parked. Called when the machine wakes up or finds a network. */
  kick(): void {
    if (this.#phase === 'registered') {
      this.#session?.check();
    } else {
      this.#retryMs = this.options.firstRetryMs;
      this.#connect();
    }
  }

  /** Closes the connection and keeps it closed until the next kick. */
  park(cause: string): void {
    this.close();
    this.#phase = 'parked';
    this.options.report({ type: 'state.parked', cause });
  }

  close(): void {
    clearTimeout(this.#retry);
    this.#session?.close();
    this.#session = null;
    this.#phase = 'apart';
  }

  #connect(): void {
    this.close();
    if (!this.#target) return;
    this.options.report({ type: 'state.connecting' });
    try {
      this.#session = openSession({
        ...this.#target,
        ...this.options,
        onRegistered: () => {
          this.#phase = 'registered';
          this.#retryMs = this.options.firstRetryMs;
          this.options.report({ type: 'state.registered' });
        },
        onLost: (code, reason) => this.#lost(code, reason),
      });
    } catch (error) {
      this.#lost(0, String(error)); // an invalid address or token
    }
  }

  #lost(code: number, reason: string): void {
    this.#phase = 'apart';
    this.options.report({ type: 'state.disconnected', reason });
    if (REFUSALS.has(code)) {
      this.options.report({ type: 'state.parked', cause: 'unauthorized' });
      return;
    }
    const pause = this.#retryMs * (0.5 + Math.random()); // random, so that clients don't all return at once
    this.#retryMs = Math.min(this.#retryMs * 2, LONGEST_RETRY_MS);
    this.#retry = setTimeout(() => this.#connect(), pause);
  }
}
