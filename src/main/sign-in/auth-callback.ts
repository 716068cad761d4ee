import type { Clock } from '@vorn/gateway-api/clock';

type AuthCallback = { kind: 'code'; code: string } | { kind: 'error'; message: string };

/** What the gateway says in the link that leads back from the browser; null when it says nothing. */
function parseAuthCallback(url: string): AuthCallback | null {
  const [withoutFragment = ''] = url.split('#', 1);
  const queryStart = withoutFragment.indexOf('?');
  const query = new URLSearchParams(queryStart < 0 ? '' : withoutFragment.slice(queryStart + 1));
  const error = query.get('error');
  if (error)
    return { kind: 'error', message: error === 'access_denied' ? 'Login was denied' : `Login failed: ${error}` };
  const code = query.get('code');
  return code ? { kind: 'code', code } : null;
}

/** How the way through the browser ended. */
export type RoundTrip = AuthCallback | { kind: 'timeout' } | { kind: 'cancelled' };

/** Waits for the browser to come back: for one sign-in at a time, and whatever happens first ends it. */
export class PkceCallbackWaiter {
  #pending: { resolve(outcome: RoundTrip): void; stopTimer(): void } | null = null;

  constructor(private readonly clock: Clock) {}

  arm(timeoutMs: number): Promise<RoundTrip> {
    if (this.#pending) throw new Error('A login flow is already in progress');
    return new Promise((resolve) => {
      const stopTimer = this.clock.after(timeoutMs, () => this.#settle({ kind: 'timeout' }));
      this.#pending = { resolve, stopTimer };
    });
  }

  feed(url: string) {
    const callback = parseAuthCallback(url);
    if (callback) this.#settle(callback);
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
