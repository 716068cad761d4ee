import { EventEmitter, once } from 'node:events';
import type { Store } from '../server/store';

/** A piece of a job's output. `offset` is the number of bytes before it. */
interface OutputFrame {
  offset: number;
  text: string;
}

/** Limits the output that is kept, since a command may print for ever. */
const MAX_BYTES = 16 * 1024 * 1024;
const LAST_LINE = '\n[This job has printed too much: what follows is not kept.]\n';

/** The output of jobs. It can be read again from any byte. */
export class JobOutput {
  readonly #news = new EventEmitter().setMaxListeners(0);
  readonly #sizes = new Map<string, number>();
  /** How many bytes live streams should have skipped so far. */
  #skipped = 0;

  constructor(private readonly store: Store) {}

  /** Returns the number of bytes so far. */
  size(jobId: string): number {
    const known = this.#sizes.get(jobId);
    if (known !== undefined) return known;
    const last = [...this.#frames(jobId).values()].at(-1);
    return last ? endOf(last) : 0;
  }

  /** Whether the output has reached the limit, so that the rest is dropped. */
  isCapped(jobId: string): boolean {
    return this.size(jobId) >= MAX_BYTES;
  }

  write(jobId: string, text: string) {
    if (!text || this.isCapped(jobId)) return;
    const frame = { offset: this.size(jobId), text };
    if (endOf(frame) >= MAX_BYTES) frame.text += LAST_LINE;
    this.store.write(table(jobId), String(frame.offset), frame);
    this.#sizes.set(jobId, endOf(frame));
    this.#news.emit(jobId);
  }

  /** Makes followers of a running job miss the next bytes, as when a device sends more than a connection can take. */
  skip(bytes: number) {
    this.#skipped += bytes;
  }

  /** Tells clients that follow a job that it has ended. */
  end(jobId: string) {
    this.#news.emit(jobId);
  }

  remove(jobId: string) {
    for (const key of this.#frames(jobId).keys()) this.store.write(table(jobId), key);
    this.#sizes.delete(jobId);
    this.end(jobId);
  }

  /** Returns the output from this byte on, and then new output until the job has ended. */
  async *follow(jobId: string, from: number, isOver: () => boolean, signal: AbortSignal): AsyncGenerator<OutputFrame> {
    let skipped = this.#skipped;
    let start = from;
    for (let position = 0; ; ) {
      const frame = this.#frames(jobId).get(String(position));
      if (frame) {
        if (skipped !== this.#skipped && !isOver()) start = Math.max(start, position) + this.#skipped - skipped;
        skipped = this.#skipped;
        position = endOf(frame);
        const rest = frameFrom(frame, start);
        if (rest.text) yield rest;
      } else if (isOver()) return;
      else await once(this.#news, jobId, { signal });
    }
  }

  #frames(jobId: string) {
    return this.store.read<OutputFrame>(table(jobId));
  }
}

const endOf = ({ offset, text }: OutputFrame) => offset + Buffer.byteLength(text);
const table = (jobId: string) => `job-output/${jobId}`;

/** Cuts off the beginning of a frame, but never within a character. */
function frameFrom({ offset, text }: OutputFrame, from: number): OutputFrame {
  if (from <= offset) return { offset, text };
  const bytes = Buffer.from(text);
  let start = from - offset;
  while (start < bytes.length && ((bytes[start] ?? 0) & 0xc0) === 0x80) start++;
  return { offset: offset + start, text: bytes.toString('utf8', start) };
}
