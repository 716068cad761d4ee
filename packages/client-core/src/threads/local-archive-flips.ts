import type { Clock } from '@vorn/gateway-api/clock';

interface Flip {
  target: boolean;
  atMs: number;
  request: number;
}

export const LOCAL_FLIP_TTL_MS = 30_000;

/**
 * What this window lately asked to archive or to restore. The service's records of these threads may be older than the
 * request: until one agrees with it, none can undo it, and the one that agrees is no news.
 */
export class LocalArchiveFlips {
  private readonly flips = new Map<string, Flip>();
  private requests = 0;

  constructor(private readonly clock: Clock) {}

  /** Answers the number of the request. */
  record(threadIds: readonly string[], target: boolean): number {
    this.requests += 1;
    for (const id of threadIds) this.flips.set(id, { target, atMs: this.clock.now(), request: this.requests });
    return this.requests;
  }

  /** Whether neither the service's record nor a later request has spoken for the thread since. */
  isOpen(threadId: string, request: number) {
    return this.flips.get(threadId)?.request === request;
  }

  /** The request failed. */
  clear(threadIds: readonly string[], request: number) {
    for (const id of threadIds) if (this.isOpen(id, request)) this.flips.delete(id);
  }

  /** What a record of the thread that shows it as `archived` is to this window. */
  judge(threadId: string, archived: boolean): 'news' | 'echo' | 'outdated' {
    const flip = this.flips.get(threadId);
    if (!flip || this.clock.now() - flip.atMs > LOCAL_FLIP_TTL_MS) return 'news';
    if (flip.target !== archived) return 'outdated';
    this.flips.delete(threadId);
    return 'echo';
  }

  reset() {
    this.flips.clear();
  }
}
