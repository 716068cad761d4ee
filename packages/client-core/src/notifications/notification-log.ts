import type { Clock } from '@vorn/gateway-api/clock';
import type { DurableNotification } from './notification-frames';
import { type NotificationBackfillPorts, NotificationSession } from './notification-session';
import type { PersistedSeqCursor } from './persisted-seq-cursor';

export interface NotificationLogConfig {
  environment: string;
  userId: string;
  cursors: PersistedSeqCursor;
  clock: Clock;
  fetchPage: NotificationBackfillPorts['fetchPage'];
  /** Those up to `appliedBefore` are known to the user since before the client was last closed. */
  applyMissed(notifications: DurableNotification[], appliedBefore: number): void;
  onCaughtUp(): void;
  /** Infinity when there is none. */
  oldestUnreadSeq(): number;
}

/** A thread that nobody ever reads must not make each start read years of history. */
const MAX_LOOK_BACK = 2000;
const RETRY_MS = 5000;
const MAX_RETRY_MS = 300_000;

/**
 * Follows a user's log of notifications over connections, failed requests and restarts.
 *
 * Two positions outlive the window: up to where the log was applied, and up to where the user has read it. A new window
 * begins at the second, for only the gateway knows by then which threads are still unread.
 */
export class NotificationLog {
  private readonly session = new NotificationSession(() => this.savePositions());
  /** Null until the positions were loaded. */
  private appliedBefore: number | null = null;
  private cancelRetry = () => {};
  private isClosed = false;

  /** A connection began when the log ended at `headSeq`. */
  constructor(
    private readonly config: NotificationLogConfig,
    private headSeq: number,
  ) {
    void this.loadPositions().then(() => this.catchUp());
  }

  belongsTo(environment: string, userId: string) {
    return this.config.environment === environment && this.config.userId === userId;
  }

  /** There is a new connection, before which notifications may have been missed. */
  reconnect(headSeq: number) {
    this.headSeq = headSeq;
    if (this.appliedBefore !== null) void this.catchUp();
  }

  /** Whether a live notification is new, and the caller's to apply. */
  claim(notification: DurableNotification) {
    return this.session.claim(notification);
  }

  /** Also to be called when the user has read something. */
  savePositions() {
    if (this.appliedBefore === null || this.isClosed) return;
    const { environment, userId, cursors, oldestUnreadSeq } = this.config;
    const { cursor } = this.session;
    cursors.save(environment, userId, Math.max(cursor, this.appliedBefore));
    const read = Math.min(cursor, oldestUnreadSeq() - 1);
    cursors.save(environment, readPositionOf(userId), Math.max(read, cursor - MAX_LOOK_BACK));
  }

  close() {
    this.isClosed = true;
    this.cancelRetry();
  }

  private async loadPositions() {
    const { environment, userId, cursors } = this.config;
    const applied = await cursors.load(environment, userId);
    const read = await cursors.load(environment, readPositionOf(userId));
    // A log that is shorter than it was is another one.
    const isSameLog = applied <= this.headSeq;
    this.appliedBefore = isSameLog ? applied : -1;
    this.session.seedCursor(isSameLog ? Math.min(applied, read) : -1);
  }

  private async catchUp(retryMs = RETRY_MS) {
    const isComplete = await this.session.backfill(this.headSeq, {
      fetchPage: this.config.fetchPage,
      applyItems: (notifications) => this.config.applyMissed(notifications, this.appliedBefore ?? -1),
      shouldBail: () => this.isClosed,
    });
    this.cancelRetry();
    if (this.isClosed) return;
    if (isComplete) return this.config.onCaughtUp();
    this.cancelRetry = this.config.clock.after(retryMs, () => void this.catchUp(Math.min(retryMs * 2, MAX_RETRY_MS)));
  }
}

function readPositionOf(userId: string) {
  return `${userId}.read`;
}
