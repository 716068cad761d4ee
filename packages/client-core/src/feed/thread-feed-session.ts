import type { Clock } from '@vorn/gateway-api/clock';
import type { DurableThreadEvent, ThreadEvent, ThreadFeedConnected } from '@vorn/gateway-api/thread-events';
import { ChannelSeqTracker } from '../transport/channel-seq-tracker';
import type { ThreadTranscript } from './thread-transcript';

const RETRY_MS = 1000;
const MAX_RETRY_MS = 30_000;
/** How often the log may answer without an event that the socket has told of, before it is taken at its word. */
const MAX_SHORT_ANSWERS = 3;
const QUIET_MS = 10_000;
const MAX_QUIET_MS = 300_000;

/**
 * Keeps a thread's transcript up with its log, from the opening of the feed to its end, over however many sockets.
 *
 * The log is the truth, and the socket only the fastest way to hear of its end. Whenever something may be missing, as
 * after every connection and when the channel's counter shows that frames were lost, the log is read until it isn't.
 * Live events wait meanwhile, so that each is applied once, in order, and sets off what it should.
 */
export class ThreadFeedSession {
  /** Null until the socket has said where it begins. */
  private tracker: ChannelSeqTracker | null = null;
  private waiting: DurableThreadEvent[] = [];
  /** Steps that were given up, unless the log tells otherwise. */
  private lostSteps: string[] = [];
  /** Everything up to here must be applied before the live events that wait. */
  private targetSeq = -1;
  /** Stands for the reading of what is missing; null while nothing is. */
  private reading: object | null = null;
  private isClosed = false;
  private stopRetry = () => {};
  private stopLooking = () => {};

  constructor(
    private readonly transcript: ThreadTranscript,
    private readonly clock: Clock,
    private readonly onError: (error: unknown) => void,
  ) {}

  /** Loads the history, without waiting for a socket. */
  start(): Promise<void> {
    return this.look(QUIET_MS);
  }

  handleSocketOpen() {
    this.tracker = null;
    this.waiting = [];
    this.lostSteps = [];
    this.lookLater(QUIET_MS);
  }

  handleConnected({ head_seq, channel_seq, partial_steps }: ThreadFeedConnected) {
    this.startTracking(channel_seq);
    this.lostSteps = this.transcript.reducer.lostSteps(partial_steps);
    this.transcript.seedSteps(partial_steps);
    this.targetSeq = Math.max(this.targetSeq, head_seq);
    void this.catchUp(); // anew, since a request from before the connection may never be answered
  }

  handleLiveEvent(event: ThreadEvent) {
    if (!this.reading) this.lookLater(QUIET_MS);
    if (!event.durable) {
      this.transcript.applySignal(event);
      return;
    }
    const hasGap = this.hasGapBefore(event);
    if (event.seq <= this.transcript.headSeq) return;
    this.waiting.push(event);
    if (hasGap) this.targetSeq = Math.max(this.targetSeq, event.seq - 1);
    if (!this.reading) void this.catchUp();
  }

  close() {
    this.isClosed = true;
    this.reading = null;
    this.stopRetry();
    this.stopLooking();
  }

  private startTracking(channelSeq: number | undefined) {
    this.tracker = new ChannelSeqTracker();
    this.tracker.seed(channelSeq ?? -1);
  }

  private hasGapBefore({ channel_seq }: DurableThreadEvent): boolean {
    if (this.tracker) return this.tracker.observe(channel_seq) !== null;
    this.startTracking(channel_seq);
    return true; // the connected frame, to begin with
  }

  /** Reads what is missing, if anything, and then lets the live events follow. */
  private async catchUp() {
    const reading = {};
    this.reading = reading;
    this.stopRetry();
    let failures = 0;
    let shortAnswers = 0;
    while (!this.settle()) {
      const misses = failures + shortAnswers;
      if (misses > 0) await this.waitForRetry(Math.min(RETRY_MS * 2 ** (misses - 1), MAX_RETRY_MS));
      const { headSeq } = this.transcript;
      const hasAnswer = await this.succeeds(this.transcript.readOn());
      if (this.reading !== reading) return;
      if (this.transcript.headSeq > headSeq) failures = shortAnswers = 0;
      else if (!hasAnswer) failures++;
      else if (++shortAnswers > MAX_SHORT_ANSWERS) this.targetSeq = headSeq;
    }
  }

  /** False while something is missing before the live events. */
  private settle(): boolean {
    if (!this.transcript.isLoaded || this.transcript.headSeq < this.targetSeq) return false;
    this.reading = null;
    this.stopRetry();
    const { lostSteps, waiting } = this;
    this.lostSteps = [];
    this.waiting = [];
    this.transcript.dropSteps(lostSteps);
    this.transcript.append(waiting);
    return true;
  }

  /** Never resolves when it is stopped: the reading ends there. */
  private waitForRetry(ms: number) {
    return new Promise<void>((resolve) => {
      this.stopRetry = this.clock.after(ms, resolve);
    });
  }

  /**
   * The channel's counter shows a loss only with the next frame. When none comes for a while, the log itself is asked,
   * less and less often as long as it has nothing new. This also helps out when a request is never answered.
   */
  private lookLater(quietMs: number) {
    this.stopLooking();
    this.stopLooking = this.clock.after(quietMs, () => void this.look(Math.min(2 * quietMs, MAX_QUIET_MS)));
  }

  private async look(nextMs: number) {
    this.lookLater(nextMs);
    const { headSeq } = this.transcript;
    await this.succeeds(this.transcript.load());
    if (this.isClosed) return;
    if (this.transcript.headSeq > headSeq) this.lookLater(QUIET_MS);
    if (this.reading) this.settle();
  }

  private async succeeds(request: Promise<unknown>): Promise<boolean> {
    try {
      await request;
      return true;
    } catch (error) {
      this.onError(error);
      return false;
    }
  }
}
