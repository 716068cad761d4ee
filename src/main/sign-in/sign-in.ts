import { createHash, randomUUID } from 'node:crypto';
import type { Clock } from '@vorn/gateway-api/clock';
import { serverEnvironmentConfig } from '@vorn/gateway-api/environments';
import { HttpError, parseJson, restErrorFromText, UNREACHABLE } from '@vorn/gateway-api/http-error';
import { withReplyDeadline } from '@vorn/gateway-api/reply-deadline';
import type { PkceLoginResult } from '@vorn/shared/bridge';
import { messageOf } from '@vorn/shell/message-of';
import { PROTOCOL_SCHEME } from '../app-identity';
import type { Secrets } from '../secrets';

export const PKCE_CALLBACK_URL = `${PROTOCOL_SCHEME}://callback`;
const PKCE_LOGIN_TIMEOUT_MS = 120_000;
const EXCHANGE_TIMEOUT_MS = 15_000;

const CANCELLED: PkceLoginResult = { success: false, error: 'Cancelled', cancelled: true };

export interface SignInOptions {
  clock: Clock;
  fetch: typeof fetch;
  randomBytes(size: number): Uint8Array;
  /** Shows the gateway's start page to the user. */
  openBrowser(url: string): Promise<void>;
  /** Resolves late if the user must first unlock the keyring. */
  openSecrets(): Promise<Pick<Secrets, 'readDeviceId' | 'writeAuthToken'>>;
  hostname: string;
  platform: NodeJS.Platform;
  clientVersion: string;
}

/**
 * Signs in through the user's own browser. The code that comes back is useless without the verifier, which leaves this
 * process only for the exchange (PKCE, RFC 7636).
 */
export class SignIn {
  readonly #options: SignInOptions;
  readonly #pkceWaiter: PkceCallbackWaiter;
  #cancelling = new AbortController();

  constructor(options: SignInOptions) {
    this.#options = options;
    this.#pkceWaiter = new PkceCallbackWaiter(options.clock);
  }

  /** Stores a token, or returns an error message for the user. */
  async login(baseURL: string): Promise<PkceLoginResult> {
    if (!isAllowedPkceBaseUrl(baseURL)) {
      console.warn('[security] blocked pkce-login with disallowed base URL');
      return { success: false, error: 'Invalid login server' };
    }
    const { signal } = this.#cancelling;
    try {
      return await this.#runFlow(new URL(baseURL).origin, signal);
    } catch (error) {
      if (signal.aborted) return CANCELLED;
      const code = error instanceof HttpError ? error.code : null;
      return { success: false, error: messageOf(error) || 'Login failed', ...(code !== null && { code }) };
    }
  }

  /** Cancels the sign-in, also while it waits for the keyring or the gateway. */
  cancel() {
    this.#pkceWaiter.cancel();
    this.#cancelling.abort();
    this.#cancelling = new AbortController();
  }

  /** Takes the link with which the browser has come back. */
  handleCallback(url: string) {
    this.#pkceWaiter.feed(url);
  }

  async #runFlow(gateway: string, signal: AbortSignal): Promise<PkceLoginResult> {
    const { randomBytes } = this.#options;
    const secrets = await this.#options.openSecrets();
    signal.throwIfAborted();
    // A new id is stored only with the new token. A locked keyring may still hold an older pair of id and token.
    const deviceId = secrets.readDeviceId() ?? randomUUID();
    const { verifier, challenge } = createPkcePair(randomBytes);
    const query = new URLSearchParams({ device_id: deviceId, challenge, callback: PKCE_CALLBACK_URL });

    const callback = await this.#pkceWaiter.arm(PKCE_LOGIN_TIMEOUT_MS, () =>
      this.#options.openBrowser(`${gateway}/auth/start?${query}`),
    );
    if (callback.kind === 'error') throw new Error(callback.message);
    const token = await this.#exchangeAuthCode(gateway, { code: callback.code, verifier, deviceId }, signal);
    try {
      secrets.writeAuthToken(token, deviceId);
    } catch (error) {
      return { success: false, error: messageOf(error) || 'Failed to store the login token' };
    }
    return { success: true };
  }

  async #exchangeAuthCode(
    gateway: string,
    proof: { code: string; verifier: string; deviceId: string },
    cancelled: AbortSignal,
  ) {
    const { clock, clientVersion, hostname, platform } = this.#options;
    const exchange = async (signal: AbortSignal) => {
      const response = await this.#options.fetch(`${gateway}/auth/exchange`, {
        method: 'POST',
        headers: { 'Content-Type': 'application/json', 'X-Vorn-Client-Version': clientVersion },
        body: JSON.stringify({
          code: proof.code,
          verifier: proof.verifier,
          device_id: proof.deviceId,
          hostname,
          os: platform,
        }),
        signal,
      });
      return { response, body: await response.text() };
    };
    const { response, body } = await withReplyDeadline(EXCHANGE_TIMEOUT_MS, exchange, {
      signal: cancelled,
      clock,
    }).catch((error) => {
      console.warn(`[sign-in] no token came: ${messageOf(error)}`);
      throw new Error(`${UNREACHABLE} Try again.`);
    });
    if (response.status !== 200) {
      throw restErrorFromText(response.status, body, (name) => response.headers.get(name));
    }
    const token = (parseJson(body) as { token?: unknown } | null)?.token;
    if (typeof token !== 'string' || token === '') throw new Error('Token exchange failed');
    return token;
  }
}

/** Whether an address is exactly that of a known gateway. */
export function isAllowedPkceBaseUrl(input: string): boolean {
  if (!URL.canParse(input)) return false;
  const { origin, pathname, search, hash } = new URL(input);
  const gateways = Object.values(serverEnvironmentConfig).map((environment) => environment.httpURL);
  return pathname === '/' && search === '' && hash === '' && gateways.includes(origin);
}

export function createPkcePair(randomBytes: SignInOptions['randomBytes']) {
  const verifier = Buffer.from(randomBytes(32)).toString('base64url');
  return { verifier, challenge: createHash('sha256').update(verifier).digest('base64url') };
}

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

/** Waits for the browser's answer to a sign-in. There can be one sign-in at a time. */
class PkceCallbackWaiter {
  #settle: ((callback: AuthCallback) => void) | null = null;

  constructor(private readonly clock: Clock) {}

  /** Opens the browser and returns its first answer, or the reason why there is none. */
  async arm(timeoutMs: number, openBrowser: () => Promise<void>): Promise<AuthCallback> {
    if (this.#settle) throw new Error('A login flow is already in progress');
    let stopTimer = () => {};
    const answer = new Promise<AuthCallback>((resolve) => {
      const fail = (message: string) => resolve({ kind: 'error', message });
      this.#settle = resolve;
      stopTimer = this.clock.after(timeoutMs, () => fail('Login timed out. Try again.'));
      // Not awaited, since some systems report success only when the browser is closed.
      openBrowser().catch((error) => fail(messageOf(error) || 'Login failed'));
    });
    try {
      return await answer;
    } finally {
      stopTimer();
      this.#settle = null;
    }
  }

  feed(url: string) {
    const callback = parseAuthCallback(url);
    if (callback) this.#settle?.(callback);
  }

  cancel() {
    this.#settle?.({ kind: 'error', message: 'Cancelled' });
  }
}
