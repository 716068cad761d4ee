import type { Clock } from '../clock';

export type AuthCallback = { kind: 'code'; code: string } | { kind: 'error'; message: string } | { kind: 'empty' };

/** What the gateway says in the link that leads back from the browser. */
export function parseAuthCallback(url: string): AuthCallback {
  const [withoutFragment = ''] = url.split('#', 1);
  const queryStart = withoutFragment.indexOf('?');
  const query = new URLSearchParams(queryStart < 0 ? '' : withoutFragment.slice(queryStart + 1));
  const error = query.get('error');
  if (error)
    return { kind: 'error', message: error === 'access_denied' ? 'Login was denied' : `Login failed: ${error}` };
  const code = query.get('code');
  return code ? { kind: 'code', code } : { kind: 'empty' };
}

/** How the way through the browser ended. */
export type RoundTrip = { kind: 'callback'; url: string } | { kind: 'timeout' } | { kind: 'cancelled' };

/** Waits for the browser to come back: for one sign-in at a time, and whatever happens first ends it. */
export class PkceCallbackWaiter {
  #pending: { resolve(outcome: RoundTrip): void; stopTimer(): void } | null = null;

  constructor(private readonly clock: Clock) {}

  get armed() {
    return this.#pending !== null;
  }

  arm(timeoutMs: number): Promise<RoundTrip> {
    if (this.#pending) throw new Error('A login flow is already in progress');
    return new Promise((resolve) => {
      const stopTimer = this.clock.after(timeoutMs, () => this.#settle({ kind: 'timeout' }));
      this.#pending = { resolve, stopTimer };
    });
  }

  /** True when the link ended the wait; one that says nothing does not. */
  feed(url: string): boolean {
    if (!this.#pending || parseAuthCallback(url).kind === 'empty') return false;
    this.#settle({ kind: 'callback', url });
    return true;
  }

  cancel() {
    this.#settle({ kind: 'cancelled' });
  }

  #settle(outcome: RoundTrip) {
    const pending = this.#pending;
    this.#pending = null;
    pending?.stopTimer();
    pending?.resolve(outcome);
  }
}
