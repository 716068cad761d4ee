import { createHash } from 'node:crypto';
import type { Clock } from './clock';

/** Browsers repeat a request at once. Who makes the same again later means it. */
const REPEAT_MS = 1000;

/**
 * Browsers repeat a request by themselves if its connection breaks off before the answer. The repetition then gets the
 * answer that was lost, and isn't carried out: a new project would otherwise be there twice.
 */
export class UnheardAnswers {
  readonly #answers = new Map<string, unknown>();

  constructor(private readonly clock: Clock) {}

  /** `signal` fires at the end of the connection, with the reason "unheard" if the answer has not left. */
  async answer(request: { name: string; bytes: Buffer; signal: AbortSignal }, carryOut: () => unknown) {
    const { name, bytes, signal } = request;
    const key = `${name} ${createHash('sha256').update(bytes).digest('hex')}`;
    const answer = this.#answers.has(key) ? this.#answers.get(key) : await carryOut();
    this.#answers.delete(key);
    const remember = () => {
      if (signal.reason !== 'unheard') return;
      this.#answers.set(key, answer);
      this.clock.after(REPEAT_MS, () => this.#answers.delete(key));
    };
    if (signal.aborted) remember();
    else signal.addEventListener('abort', remember, { once: true });
    return answer;
  }
}
