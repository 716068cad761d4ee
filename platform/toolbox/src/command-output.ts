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
    for await (const chunk of stream) {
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
