import { type Clock, sleep } from '@vorn/gateway-api/clock';
import type { DurableNotification, NotificationListResponse } from './notification-frames';
import type { PersistedSeqCursor } from './persisted-seq-cursor';

interface NotificationSessionConfig {
  environment: string;
  userId: string;
  cursors: PersistedSeqCursor;
  clock: Clock;
  /** Up to `limit` notifications after `cursor`, oldest first. */
  fetchPage(cursor: number, limit: number): Promise<NotificationListResponse>;
  /** Returns the `seq` of the oldest unread notification so far, or null when all have been read. */
  oldestUnread(): number | null;
  /** Applies notifications from the history. An earlier window has already applied those up to `appliedBefore`. */
  applyMissed(notifications: DurableNotification[], appliedBefore: number): void;
  onCaughtUp(): void;
}

const SEEN_CAP = 2000;
const PAGE_SIZE = 200;
const RETRY_MS = 2000;
const MAX_RETRY_MS = 60_000;
/**
 * A new window reads at least this many notifications again, and more if an older one is still unread: only the gateway
 * can say which threads are unread.
 */
const LOOK_BACK = 1000;

/**
 * Follows a user's log of notifications over connections, failed requests and restarts.
 *
 * A live notification doesn't show that those before it have arrived: they may have come while the client was away. So
 * live ones move the cursor only once the history has been read up to the start of the connection. A client that starts
 * again from the cursor misses nothing, even if reading the history failed.
 */
export class NotificationSession {
  private readonly seenIds = new Set<string>();
  private readonly seeded: Promise<void>;
  private cursor = -1;
  private appliedBefore = -1;
  /** The newest notification that is known of. */
  private headSeq = -1;
  /** Identifies the current run of `catchUp`; null while nothing is missing. */
  private reading: object | null = {};

  constructor(private readonly config: NotificationSessionConfig) {
    const { cursors, environment, userId } = config;
    const saved = [userId, unreadOf(userId)].map((name) => cursors.load(environment, name));
    this.seeded = Promise.all(saved).then(([applied = -1, oldestUnread]) => this.startAfter(applied, oldestUnread));
  }

  belongsTo(environment: string, userId: string) {
    return this.config.environment === environment && this.config.userId === userId;
  }

  /** Returns true for a new notification, which the caller must apply. */
  claim({ event_id, seq }: DurableNotification): boolean {
    if (this.seenIds.has(event_id)) return false;
    const [oldest] = this.seenIds;
    if (oldest !== undefined && this.seenIds.size >= SEEN_CAP) this.seenIds.delete(oldest);
    this.seenIds.add(event_id);
    this.headSeq = Math.max(this.headSeq, seq);
    if (!this.reading) this.advance(seq);
    return true;
  }

  /** Reads what may have been missed before a connection that began when the log ended at `headSeq`. */
  async catchUp(headSeq: number) {
    const reading = {};
    this.reading = reading; // replaces an earlier run, whose request may never be answered
    this.headSeq = headSeq;
    await this.seeded;
    // A log that has become shorter is a new one.
    if (this.headSeq < Math.max(this.cursor, this.appliedBefore)) this.startAfter(this.headSeq);
    let retryMs = RETRY_MS;
    while (this.reading === reading && this.cursor < this.headSeq) {
      try {
        const page = await this.config.fetchPage(this.cursor, PAGE_SIZE);
        if (this.reading === reading) this.applyPage(page);
      } catch (error) {
        console.error('[notification] failed:', error);
        await sleep(retryMs, undefined, this.config.clock);
        retryMs = Math.min(retryMs * 2, MAX_RETRY_MS);
      }
    }
    if (this.reading !== reading) return;
    this.reading = null;
    this.config.onCaughtUp();
  }

  close() {
    this.reading = {};
  }

  private applyPage({ notifications, lastSeq, hasMore }: NotificationListResponse) {
    const missed = notifications.filter((notification) => this.claim(notification));
    this.config.applyMissed(missed, this.appliedBefore);
    const isLast = !hasMore || lastSeq <= this.cursor; // without this, a confused gateway would be asked for ever
    this.advance(isLast ? this.headSeq : lastSeq);
  }

  private startAfter(seq: number, oldestUnread = seq) {
    this.appliedBefore = seq;
    this.cursor = Math.max(-1, Math.min(seq - LOOK_BACK, oldestUnread - 1));
  }

  private advance(seq: number) {
    if (seq <= this.cursor) return;
    this.cursor = seq;
    if (seq <= this.appliedBefore) return;
    const { cursors, environment, userId, oldestUnread } = this.config;
    cursors.save(environment, userId, seq);
    cursors.save(environment, unreadOf(userId), oldestUnread() ?? seq);
  }
}

/** The name under which the user's oldest unread notification is saved. */
const unreadOf = (userId: string) => `${userId}.unread`;
