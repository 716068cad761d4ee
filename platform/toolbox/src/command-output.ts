import type { Readable } from 'node:stream';
import { StringDecoder } from 'node:string_decoder';
import { setTimeout as delay } from 'node:timers/promises';

/** A command that prints faster than this has to wait, as it would for a terminal. */
const BYTES_PER_MS = 8 * 1024;
/** So often, and so long each time, the stream is waited for after the command has ended. */
const [LAST_LOOKS, LOOK_MS] = [50, 5];

/** Reads what a command writes, in whole characters, and goes on once `take` has got rid of the last piece. */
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
     * Resolves when all is read that the command wrote before it ended. A process that it left behind can hold the stream
     * open for ever: that may write on, and is no longer listened to. One long wait would not do, as it could pass while
     * this program itself is held up.
     */
    async finish() {
      phase = 'finishing';
      goOn();
      for (let look = 0; look < LAST_LOOKS && !hasEnded; look++) await delay(LOOK_MS);
      phase = 'over';
    },
  };
}
