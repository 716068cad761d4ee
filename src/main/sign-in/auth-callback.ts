import type { Clock } from '@vorn/gateway-api/clock';

type AuthCallback = { kind: 'code'; code: string } | { kind: 'error'; message: string };

/** Reads the gateway's answer from the link that the browser opened; null if there is none. */
function parseAuthCallback(url: string): AuthCallback | null {
  const [withoutFragment = ''] = url.split('#', 1);
  const queryStart = withoutFragment.indexOf('?');
  const query = new URLSearchParams(queryStart < 0 ? '' : withoutFragment.slice(queryStart + 1));
  const error = query.get('error');
  if (error === 'access_denied') return { kind: 'error', message: 'Login was denied' };
  // Any site can open such a link, so only codes are shown, and no sentences.
  if (error) return { kind: 'error', message: /^[a-z_]+$/.test(error) ? `Login failed: ${error}` : 'Login failed' };
  const code = query.get('code');
  return code ? { kind: 'code', code } : null;
}

export interface RoundTrip {
  /** Returns the next answer from the browser, or the reason why none will come. */
  next(): Promise<AuthCallback>;
  fail(message: string): void;
  end(): void;
}

/** Waits for the browser's answer to a sign-in. There can be one sign-in at a time. */
export class PkceCallbackWaiter {
  #pending: (RoundTrip & { add(callback: AuthCallback): void }) | null = null;

  constructor(private readonly clock: Clock) {}

  /** Collects answers until `end` is called. There can be several, since the first may come from another site. */
  arm(timeoutMs: number): RoundTrip {
    if (this.#pending) throw new Error('A login flow is already in progress');
    const came: AuthCallback[] = [];
    let wake = () => {};
    const add = (callback: AuthCallback) => {
      came.push(callback);
      wake();
    };
    const fail = (message: string) => add({ kind: 'error', message });
    const stopTimer = this.clock.after(timeoutMs, () => fail('Login timed out. Try again.'));
    const pending = {
      add,
      fail,
      async next() {
        for (;;) {
          const callback = came.shift();
          if (callback) return callback;
          await new Promise<void>((resolve) => {
            wake = resolve;
          });
        }
      },
      end: () => {
        stopTimer();
        if (this.#pending === pending) this.#pending = null;
      },
    };
    this.#pending = pending;
    return pending;
  }

  feed(url: string) {
    const callback = parseAuthCallback(url);
    if (callback) this.#pending?.add(callback);
  }

  cancel() {
    this.#pending?.fail('Cancelled');
    this.#pending?.end();
  }
}
