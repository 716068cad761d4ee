import { createHash, randomBytes, timingSafeEqual } from 'node:crypto';
import { mkdirSync, rmSync, writeFileSync } from 'node:fs';
import { dirname } from 'node:path';
import { keyFile, prove } from '../owner-key.mjs';
import { GatewayError } from './gateway-error';

/**
 * The account that runs the gateway. Other accounts of the machine can reach the port, too, so there is a key that only
 * the owner can read. It is new at each start, and worthless to a program that later listens on the same port.
 */
export class Owner {
  readonly #key = `authorization: Bearer ${randomBytes(32).toString('base64url')}`;
  readonly #file: string;
  readonly #signIns = new Set<string>();

  constructor(port: number) {
    this.#file = keyFile(port);
    mkdirSync(dirname(this.#file), { recursive: true, mode: 0o700 });
    rmSync(this.#file, { force: true }); // left over if a gateway was killed
    writeFileSync(this.#file, this.#key, { mode: 0o600, flag: 'wx' });
  }

  /** Refuses a request without the key. */
  need(authorization = '') {
    if (isSame(`authorization: ${authorization}`, this.#key)) return;
    throw new GatewayError(403, 'FORBIDDEN', `This takes the key of the gateway: curl -H @${this.#file}`);
  }

  /** Whether the owner has begun this sign-in. True only once, since others can read the address on a command line. */
  beginsSignIn(challenge: string, proof: string): boolean {
    if (this.#signIns.has(challenge) || !isSame(proof, prove(this.#key, `sign-in ${challenge}`))) return false;
    this.#signIns.add(challenge);
    return true;
  }

  /** Proves to the owner's programs that they are connected to this gateway, and not to another program on its port. */
  answer(question: string): string {
    return prove(this.#key, `gateway ${question}`);
  }

  close() {
    rmSync(this.#file, { force: true });
  }
}

function isSame(one: string, other: string): boolean {
  const digest = (text: string) => createHash('sha256').update(text).digest();
  return timingSafeEqual(digest(one), digest(other));
}
