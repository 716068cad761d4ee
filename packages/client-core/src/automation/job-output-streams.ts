import type { Clock } from '@vorn/gateway-api/clock';
import type { JobOutputFrame, JobOutputOptions } from '@vorn/gateway-api/jobs';
import { gapNotice } from '@vorn/gateway-api/output-text';
import { callListener } from '../store/call-listener';
import { endOf } from './output-in-turns';

interface JobOutputStreamsOptions {
  /** The job's output from the byte `offset` on, until the job ends. */
  stream: (jobId: string, options: JobOutputOptions) => AsyncIterable<JobOutputFrame>;
  /** Hears of all that the job wrote so far, soon after there is more. */
  onText: (jobId: string, text: string) => void;
  onError?: (jobId: string, error: unknown) => void;
  /** Nobody looks at the job any more. */
  onRelease?: (jobId: string) => void;
  clock: Clock;
}

/** Output comes in bursts of small pieces, and a screen shows no more than one text per frame. */
const TEXT_INTERVAL_MS = 16;

type PieceListener = (piece: string) => void;

interface WatchedJob {
  subscribers: number;
  followers: Set<PieceListener>;
  text: string;
  /** The end of the output, of which nobody has heard yet. */
  piece: string;
  /** The byte at which the next output begins. */
  offset: number;
  reading: AbortController | null;
  /** All that the job wrote is there. */
  isWhole: boolean;
  /** Set while there is text that nobody has heard of. */
  cancelText: (() => void) | null;
}

/** Reads the output of each job once, however many look at it: the first one opens the stream, the last one closes it. */
export class JobOutputStreams {
  private readonly jobs = new Map<string, WatchedJob>();

  constructor(private readonly options: JobOutputStreamsOptions) {}

  /** After a stream that ended or failed, the next subscriber goes on where it stopped. */
  subscribe(jobId: string) {
    const job = this.jobs.get(jobId) ?? {
      subscribers: 0,
      followers: new Set(),
      text: '',
      piece: '',
      offset: 0,
      reading: null,
      isWhole: false,
      cancelText: null,
    };
    this.jobs.set(jobId, job);
    job.subscribers += 1;
    if (!job.reading) this.open(jobId, job);
    return job;
  }

  /**
   * Subscribes, and calls the listener with what there is and then with each new piece. They are never taken back: a notice
   * of what was skipped stays, though the whole text has it in the end. Returns what ends it.
   */
  follow(jobId: string, listener: PieceListener): () => void {
    const job = this.subscribe(jobId);
    const follower: PieceListener = (piece) => callListener(listener, piece);
    this.tell(jobId, job);
    job.followers.add(follower);
    if (job.text) follower(job.text);
    return () => {
      if (job.followers.delete(follower)) this.unsubscribe(jobId);
    };
  }

  /** Goes on with what is not whole yet. A stream that seems open may be dead: nothing tells before the next output. */
  resume() {
    for (const [jobId, job] of this.jobs) if (!job.isWhole) this.open(jobId, job);
  }

  unsubscribe(jobId: string) {
    const job = this.jobs.get(jobId);
    if (job) {
      job.subscribers -= 1;
      if (job.subscribers > 0) return;
      close(job);
      this.jobs.delete(jobId);
    }
    this.options.onRelease?.(jobId);
  }

  reset() {
    this.jobs.forEach(close);
    this.jobs.clear();
  }

  private open(jobId: string, job: WatchedJob) {
    job.reading?.abort();
    job.reading = new AbortController();
    if (job.offset === 0) this.options.onText(jobId, '');
    void this.read(jobId, job, job.reading);
  }

  private async read(jobId: string, job: WatchedJob, reading: AbortController) {
    const { stream, onError } = this.options;
    const { signal } = reading;
    try {
      for await (const frame of stream(jobId, { offset: job.offset, signal })) {
        if (signal.aborted) return;
        const skipped = frame.offset - job.offset;
        const piece = (skipped > 0 ? gapNotice(skipped) : '') + frame.text;
        this.take(jobId, job, job.text + piece, endOf(frame), piece);
      }
      if (signal.aborted) return;
      // The whole output has what the live stream skipped, and goes on where that ended before the job.
      let text = '';
      let offset = 0;
      for await (const frame of stream(jobId, { signal })) {
        if (signal.aborted) return;
        text += frame.text;
        offset = endOf(frame);
        if (offset > job.offset) this.take(jobId, job, text, offset, textFrom(frame, job.offset));
      }
      if (signal.aborted) return;
      this.take(jobId, job, text, offset, '');
      job.isWhole = true;
    } catch (error) {
      if (!signal.aborted) onError?.(jobId, error);
    } finally {
      if (job.reading === reading) job.reading = null;
    }
  }

  private take(jobId: string, job: WatchedJob, text: string, offset: number, piece: string) {
    Object.assign(job, { text, offset, piece: job.piece + piece });
    job.cancelText ??= this.options.clock.after(TEXT_INTERVAL_MS, () => this.tell(jobId, job));
  }

  private tell(jobId: string, job: WatchedJob) {
    if (!job.cancelText) return;
    job.cancelText();
    const { text, piece } = job;
    Object.assign(job, { cancelText: null, piece: '' });
    this.options.onText(jobId, text);
    if (piece) for (const follower of job.followers) follower(piece);
  }
}

function close({ reading, cancelText, followers }: WatchedJob) {
  reading?.abort();
  cancelText?.();
  followers.clear();
}

/** What the frame has from this byte on. */
function textFrom({ offset, text }: JobOutputFrame, start: number) {
  if (offset >= start) return text;
  return new TextDecoder().decode(new TextEncoder().encode(text).subarray(start - offset));
}
