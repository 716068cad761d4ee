import type { JobOutputFrame, JobOutputOptions } from '@vorn/gateway-api/jobs';
import { utf8ByteLength } from '@vorn/gateway-api/output-text';

/** The right to keep one connection open for a job's output. */
export interface OutputPlace {
  /** Fires when others have waited for the place long enough. */
  over: AbortSignal;
  /** Begins the turn anew. */
  stay(): void;
  leave(): void;
}

type OutputStream = (jobId: string, options: JobOutputOptions) => AsyncIterable<JobOutputFrame>;

/**
 * Reads the same as `stream`, but only while it has a place. When its turn is over, it waits for the next one and
 * continues at the byte where it stopped. Until a first frame has arrived, what arrives extends the turn: on a slow
 * connection, no frame would ever be complete otherwise.
 */
export function readInTurns(
  stream: OutputStream,
  takePlace: (signal?: AbortSignal) => Promise<OutputPlace>,
): OutputStream {
  return async function* (jobId, { offset, signal }) {
    let next = offset;
    for (;;) {
      const { over, stay, leave } = await takePlace(signal);
      const start = next;
      const onNews = () => {
        if (next === start) stay();
      };
      try {
        const either = signal ? AbortSignal.any([signal, over]) : over;
        for await (const frame of stream(jobId, { offset: next, signal: either, onNews })) {
          next = endOf(frame);
          yield frame;
        }
        return;
      } catch (error) {
        if (!over.aborted || signal?.aborted) throw error;
      } finally {
        leave();
      }
    }
  };
}

/** The byte after the frame. */
export function endOf({ offset, text }: JobOutputFrame) {
  return offset + utf8ByteLength(text);
}
