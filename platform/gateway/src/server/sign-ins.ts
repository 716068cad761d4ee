import { createHash, randomBytes } from 'node:crypto';
import { GatewayError } from './gateway-error';
import type { Store } from './store';

/** The user who sent a request, and their device. */
export interface Caller {
  userId: string;
  deviceId: string;
}

/** The valid tokens. The state only holds their hashes, so nobody can sign in with the content of its file. */
export class SignIns {
  readonly #listeners: ((caller: Caller) => void)[] = [];

  constructor(private readonly store: Store) {}

  issueToken(caller: Caller): string {
    const token = randomBytes(32).toString('base64url');
    this.store.write('tokens', digest(token), caller);
    for (const listener of this.#listeners) listener(caller);
    return token;
  }

  onSignIn(listener: (caller: Caller) => void) {
    this.#listeners.push(listener);
  }

  find(token: string): Caller | undefined {
    return this.store.read<Caller>('tokens').get(digest(token));
  }

  /** Signs the device out. */
  revoke({ userId, deviceId }: Caller) {
    for (const [key, caller] of this.store.read<Caller>('tokens')) {
      if (caller.userId === userId && caller.deviceId === deviceId) this.store.write('tokens', key);
    }
  }

  /** Returns the caller of a request. Throws without a valid token. */
  need(authorization = ''): Caller {
    const caller = this.find(authorization.replace(/^Bearer /i, ''));
    if (!caller) throw new GatewayError(401, 'UNAUTHORIZED', 'Sign in to go on.');
    return caller;
  }
}

function digest(token: string) {
  return createHash('sha256').update(token).digest('base64url');
}
