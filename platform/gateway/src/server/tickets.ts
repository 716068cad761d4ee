import { randomBytes } from 'node:crypto';
import type { Clock } from './clock';

const LIFETIME_MS = 10 * 60_000;

/**
 * Tickets for things that the application starts and the browser completes. The address in the browser contains the
 * ticket, which stands for a value here.
 */
export class Tickets<Value> {
  readonly #issued = new Map<string, { value: Value; expiresAt: number }>();

  constructor(private readonly clock: Clock) {}

  issue(value: Value): string {
    for (const [ticket, { expiresAt }] of this.#issued) if (expiresAt < this.clock.now()) this.#issued.delete(ticket);
    const ticket = randomBytes(24).toString('base64url');
    this.#issued.set(ticket, { value, expiresAt: this.clock.now() + LIFETIME_MS });
    return ticket;
  }

  find(ticket: string): Value | null {
    const issued = this.#issued.get(ticket);
    return issued && issued.expiresAt >= this.clock.now() ? issued.value : null;
  }

  /** Returns the value of a ticket, which becomes invalid. */
  redeem(ticket: string): Value | null {
    const value = this.find(ticket);
    this.#issued.delete(ticket);
    return value;
  }
}
