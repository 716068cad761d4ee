import { randomBytes } from 'node:crypto';

const LIFETIME_MS = 10 * 60_000;

/** What the application starts and the browser ends: the address says who it is about, to whoever has it. */
export class Tickets<Value> {
  readonly #issued = new Map<string, { value: Value; expiresAt: number }>();

  issue(value: Value): string {
    for (const [ticket, { expiresAt }] of this.#issued) if (expiresAt < Date.now()) this.#issued.delete(ticket);
    const ticket = randomBytes(24).toString('base64url');
    this.#issued.set(ticket, { value, expiresAt: Date.now() + LIFETIME_MS });
    return ticket;
  }

  find(ticket: string): Value | null {
    const issued = this.#issued.get(ticket);
    return issued && issued.expiresAt >= Date.now() ? issued.value : null;
  }

  /** The ticket is worth nothing afterwards. */
  redeem(ticket: string): Value | null {
    const value = this.find(ticket);
    this.#issued.delete(ticket);
    return value;
  }
}
