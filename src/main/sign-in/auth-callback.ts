import type { Clock } from '@vorn/gateway-api/clock';

type AuthCallback = { kind: 'code'; code: string } | { kind: 'error'; message: string };

/** Reads the gateway's answer from the link that the browser opened; null if there is none. */
function parseAuthCallback(url: string): AuthCallback | null {
  const [withoutFragment = ''] = url.split('#', 1);
  const queryStart = withoutFragment.indexOf('?');
  const query = new URLSearchParams(queryStart < 0 ? '' : withoutFragment.slice(queryStart + 1));
  const error = query.get('error');
  if (error === 'access_denied') return { kind: 'error', message: 'Login was denied' };
  if (error) return { kind: 'error', message: `Login failed: ${error}` };
  const code = query.get('code');
  return code ? { kind: 'code', code } : null;
}

/** Waits for the browser's answer to a sign-in. There can be one sign-in at a time. */
export class PkceCallbackWaiter {
  #settle: ((callback: AuthCallback) => void) | null = null;

  constructor(private readonly clock: Clock) {}

  /** Resolves to the first answer, or to the reason why none has come. */
  arm(timeoutMs: number): Promise<AuthCallback> {
    if (this.#settle) throw new Error('A login flow is already in progress');
    return new Promise((resolve) => {
      const stopTimer = this.clock.after(timeoutMs, () => this.fail('Login timed out. Try again.'));
      this.#settle = (callback) => {
        this.#settle = null;
        stopTimer();
        resolve(callback);
      };
    });
  }

  feed(url: string) {
    const callback = parseAuthCallback(url);
    if (callback) this.#settle?.(callback);
  }

  fail(message: string) {
    this.#settle?.({ kind: 'error', message });
  }
}
