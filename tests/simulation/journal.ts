import type { VirtualTime } from './virtual-time';

/** A record of what happened in a run, for people to read. It is the same each time for the same seed. */
export class Journal {
  readonly #lines: string[] = [];
  readonly #start: number;

  constructor(private readonly time: VirtualTime) {
    this.#start = time.now();
  }

  add(who: string, what: string) {
    const seconds = ((this.time.now() - this.#start) / 1000).toFixed(3);
    this.#lines.push(`${seconds.padStart(9)}  ${who.padEnd(8)} ${what}`);
  }

  /** Returns the text, in which short names stand for ids, in the order in which the ids appear. */
  toString() {
    const names = new Map<string, string>();
    const nameOf = (id: string) => {
      const name = names.get(id) ?? `#${names.size + 1}`;
      names.set(id, name);
      return name;
    };
    return this.#lines.join('\n').replace(/[\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12}/g, nameOf);
  }
}
