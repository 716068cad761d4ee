import type { Clock } from '@vorn/gateway-api/clock';

/** A request to archive threads, or to restore them. */
interface Flip {
  target: boolean;
  atMs: number;
  /** What `pushToken` was when the service accepted the request. */
  acceptedDuring: number | undefined | null;
}

const LOCAL_FLIP_TTL_MS = 30_000;

/**
 * The threads that this window has lately asked to archive or to restore. Records that arrive now may be older than the
 * request, so they are ignored until one shows its effect. That one is no news to the user.
 */
export class LocalArchiveFlips {
  private readonly flips = new Map<string, Flip>();

  constructor(
    private readonly clock: Clock,
    /** Changes whenever pushes may have been missed: the record that shows the effect could be among them. */
    private readonly pushToken: () => number | undefined,
  ) {}

  record(threadIds: readonly string[], target: boolean): Flip {
    const flip = { target, atMs: this.clock.monotonicNow(), acceptedDuring: null };
    for (const id of threadIds) this.flips.set(id, flip);
    return flip;
  }

  /** Call this when the request has failed. */
  clear(flip: Flip) {
    for (const id of this.openThreads(flip)) this.flips.delete(id);
  }

  /** Call this when the service has accepted the request. Returns the threads about which nothing newer has arrived. */
  accept(flip: Flip): ReadonlySet<string> {
    flip.acceptedDuring = this.pushToken();
    return this.openThreads(flip);
  }

  /** Says how to treat a record of the thread with this value of `archived`. */
  judge(threadId: string, archived: boolean): 'news' | 'echo' | 'outdated' {
    const flip = this.flips.get(threadId);
    if (!flip) return 'news';
    const hasLapsed = this.clock.monotonicNow() - flip.atMs > LOCAL_FLIP_TTL_MS;
    const mayHaveMissed = flip.acceptedDuring !== null && flip.acceptedDuring !== this.pushToken();
    if (flip.target !== archived && !hasLapsed && !mayHaveMissed) return 'outdated';
    this.flips.delete(threadId);
    return hasLapsed || mayHaveMissed ? 'news' : 'echo';
  }

  private openThreads(flip: Flip): ReadonlySet<string> {
    return new Set([...this.flips].filter(([, other]) => other === flip).map(([id]) => id));
  }
}
