import { createHash } from 'node:crypto';
import type { Clock } from '@vorn/gateway-api/clock';
import { serverEnvironmentConfig } from '@vorn/gateway-api/environments';
import { HttpError, parseJson, restErrorFromText } from '@vorn/gateway-api/http-error';
import type { PkceLoginResult } from '@vorn/shared/bridge';
import { messageOf } from '@vorn/shell/message-of';
import { PROTOCOL_SCHEME } from '../app-identity';
import type { Secrets } from '../secrets';
import { PkceCallbackWaiter } from './auth-callback';

export const PKCE_CALLBACK_URL = `${PROTOCOL_SCHEME}://callback`;
const PKCE_LOGIN_TIMEOUT_MS = 120_000;

const CANCELLED: PkceLoginResult = { success: false, error: 'Cancelled', cancelled: true };

export interface SignInOptions {
  clock: Clock;
  fetch: typeof fetch;
  randomBytes(size: number): Uint8Array;
  /** Shows the gateway's start page to the user. */
  openStartPage(url: string): Promise<void>;
  /** Resolves late if the user must first unlock the keyring. */
  openSecrets(): Promise<Pick<Secrets, 'ensureDeviceId' | 'writeAuthToken'>>;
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
  readonly #waiter: PkceCallbackWaiter;
  #cancelling = new AbortController();

  constructor(options: SignInOptions) {
    this.#options = options;
    this.#waiter = new PkceCallbackWaiter(options.clock);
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
    this.#waiter.fail('Cancelled');
    this.#cancelling.abort();
    this.#cancelling = new AbortController();
  }

  /** Takes the link with which the browser has come back. */
  handleCallback(url: string) {
    this.#waiter.feed(url);
  }

  async #runFlow(gateway: string, signal: AbortSignal): Promise<PkceLoginResult> {
    const { openSecrets, openStartPage, randomBytes } = this.#options;
    const secrets = await openSecrets();
    signal.throwIfAborted();
    const deviceId = secrets.ensureDeviceId();
    const { verifier, challenge } = createPkcePair(randomBytes);
    const query = new URLSearchParams({ device_id: deviceId, challenge, callback: PKCE_CALLBACK_URL });
    const answer = this.#waiter.arm(PKCE_LOGIN_TIMEOUT_MS);
    // Not awaited, since some systems report success only when the browser is closed.
    openStartPage(`${gateway}/auth/start?${query}`).catch((error) =>
      this.#waiter.fail(messageOf(error) || 'Login failed'),
    );
    const callback = await answer;
    if (callback.kind === 'error') throw new Error(callback.message);
    const token = await this.#exchangeAuthCode(gateway, { code: callback.code, verifier, deviceId }, signal);
    try {
      secrets.writeAuthToken(token);
    } catch (error) {
      return { success: false, error: messageOf(error) || 'Failed to store the login token' };
    }
    return { success: true };
  }

  async #exchangeAuthCode(
    gateway: string,
    proof: { code: string; verifier: string; deviceId: string },
    signal: AbortSignal,
  ) {
    const { clientVersion, hostname, platform } = this.#options;
    let response: Response;
    let body: string;
    try {
      response = await this.#options.fetch(`${gateway}/auth/exchange`, {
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
      body = await response.text();
    } catch (error) {
      throw new Error(`Token exchange failed: ${messageOf(error) || 'network error'}`);
    }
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
