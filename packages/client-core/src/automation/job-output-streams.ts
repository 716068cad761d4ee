import type { JobOutputFrame, JobOutputOptions } from '@vorn/gateway-api/jobs';
import { gapNotice, utf8ByteLength } from '@vorn/gateway-api/output-text';

export interface JobOutputStreamsOptions {
  /** The job's output from the byte `offset` on, until the job ends. */
  stream: (jobId: string, options: JobOutputOptions) => AsyncIterable<JobOutputFrame>;
  /** Hears of all that the job wrote so far, whenever there is more. */
  onText: (jobId: string, text: string) => void;
  onError?: (jobId: string, error: unknown) => void;
  /** Nobody looks at the job any more. */
  onRelease?: (jobId: string) => void;
}

interface WatchedJob {
  subscribers: number;
  text: string;
  /** The byte at which the next output begins. */
  offset: number;
  reading: AbortController | null;
}

/** Reads the output of each job once, however many look at it: the first one opens the stream, the last one closes it. */
export class JobOutputStreams {
  private readonly jobs = new Map<string, WatchedJob>();

  constructor(private readonly options: JobOutputStreamsOptions) {}

  /** After a stream that ended or failed, the next subscriber goes on where it stopped. */
  subscribe(jobId: string) {
    const job = this.jobs.get(jobId) ?? { subscribers: 0, text: '', offset: 0, reading: null };
    this.jobs.set(jobId, job);
    job.subscribers += 1;
    if (job.reading) return;
    job.reading = new AbortController();
    if (job.offset === 0) this.show(jobId, job, '', 0);
    void this.read(jobId, job, job.reading);
  }

  unsubscribe(jobId: string) {
    const job = this.jobs.get(jobId);
    if (job) {
      job.subscribers -= 1;
      if (job.subscribers > 0) return;
      job.reading?.abort();
      this.jobs.delete(jobId);
    }
    this.options.onRelease?.(jobId);
  }

  reset() {
    for (const job of this.jobs.values()) job.reading?.abort();
    this.jobs.clear();
  }

  private async read(jobId: string, job: WatchedJob, reading: AbortController) {
    const { stream, onError } = this.options;
    const { signal } = reading;
    try {
      for await (const frame of stream(jobId, { offset: job.offset, signal })) {
        if (signal.aborted) return;
        const skipped = frame.offset - job.offset;
        this.show(jobId, job, job.text + (skipped > 0 ? gapNotice(skipped) : '') + frame.text, endOf(frame));
      }
      if (signal.aborted) return;
      // What a live stream had to skip is there once the job has ended.
      const frames: JobOutputFrame[] = [];
      for await (const frame of stream(jobId, { signal })) frames.push(frame);
      if (signal.aborted) return;
      this.show(
        jobId,
        job,
        frames.map(({ text }) => text).join(''),
        frames.reduce((_, frame) => endOf(frame), 0),
      );
    } catch (error) {
      if (!signal.aborted) onError?.(jobId, error);
    } finally {
      job.reading = null;
    }
  }

  private show(jobId: string, job: WatchedJob, text: string, offset: number) {
    job.text = text;
    job.offset = offset;
    this.options.onText(jobId, text);
  }
}

function endOf({ offset, text }: JobOutputFrame) {
  return offset + utf8ByteLength(text);
}
