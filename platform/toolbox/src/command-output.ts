import type { Readable } from 'node:stream';
import { StringDecoder } from 'node:string_decoder';
import { setTimeout as delay } from 'node:timers/promises';

/** Limits how fast output is read. A faster command has to wait, as it would for a terminal. */
const BYTES_PER_MS = 8 * 1024;
/** How often the end of the output is checked for after the command has ended, and the time between two checks. */
const [LAST_LOOKS, LOOK_MS] = [50, 5];

/** Reads a command's output without cutting characters. If `take` returns a promise, the next piece waits for it. */
export function readOutput(stream: Readable, take: (text: string, bytes: number) => void | Promise<void>) {
  const decoder = new StringDecoder();
  let phase: 'running' | 'finishing' | 'over' = 'running';
  let hasEnded = false;
  let goOn = () => {};

  const read = async () => {
    const pieces: Buffer[] = [];
    for await (const piece of stream) {
      pieces.push(piece);
      // Since version 26, Node.js gives each line by itself, and a pause after each would take far too long.
      if (stream.readableLength > 0) continue;
      const chunk = Buffer.concat(pieces.splice(0));
      if (phase !== 'over') {
        const taken = take(decoder.write(chunk), chunk.length);
        await new Promise<void>((resolve) => {
          goOn = resolve;
          if (taken && phase === 'running') void taken.then(resolve);
          else resolve();
        });
      }
      await delay(chunk.length / BYTES_PER_MS);
    }
    if (phase !== 'over') void take(decoder.end(), 0);
    hasEnded = true;
  };
  void read();

  return {
    /**
     * Resolves when everything is read that the command wrote before it ended. A process that it has left running can
     * keep the stream open for ever. Such a process may go on writing, but its output is dropped. There are many short
     * waits, since a single long one could pass while this program itself is blocked.
     */
    async finish() {
      phase = 'finishing';
      goOn();
      for (let look = 0; look < LAST_LOOKS && !hasEnded; look++) await delay(LOOK_MS);
      phase = 'over';
    },
  };
}

export type OutputChannel = 'stdout' | 'stderr';

const MOST_KEPT = 128 * 1024;

/** Keeps the end of a command's output. Both streams stay in the order in which they arrive. */
export class OutputRing {
  readonly #segments: { channel: OutputChannel; text: string }[] = [];
  readonly #bytes = { stdout: 0, stderr: 0 };
  #length = 0;
  #truncated = false;

  add(channel: OutputChannel, text: string, bytes: number) {
    this.#bytes[channel] += bytes;
    this.#length += text.length;
    const last = this.#segments.at(-1);
    if (last?.channel === channel) last.text += text;
    else if (text) this.#segments.push({ channel, text });
    // Not trimmed for each small piece, since trimming copies the whole text.
    if (this.#length > 2 * MOST_KEPT) this.#trim();
  }

  toRecord() {
    this.#trim();
    return {
      segments: this.#segments,
      stdout_total_bytes: this.#bytes.stdout,
      stderr_total_bytes: this.#bytes.stderr,
      truncated: this.#truncated,
    };
  }

  #trim() {
    let gone = 0;
    for (const segment of this.#segments) {
      if (this.#length <= MOST_KEPT) break;
      const rest = segment.text.slice(this.#length - MOST_KEPT).replace(/^[\udc00-\udfff]/, ''); // no half characters
      this.#length -= segment.text.length - rest.length;
      this.#truncated = true;
      if (rest) segment.text = rest;
      else gone++;
    }
    this.#segments.splice(0, gone);
  }
}
