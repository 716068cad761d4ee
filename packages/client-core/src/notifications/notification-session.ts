import { SeqBackfiller } from '../transport/seq-backfiller';
import type { DurableNotification, NotificationListResponse } from './notification-frames';

export interface NotificationBackfillPorts {
  /** The log after `cursor`, oldest first. */
  fetchPage(cursor: number): Promise<NotificationListResponse>;
  /** Only those that are new. */
  applyItems(notifications: DurableNotification[]): void;
  /** What is still to come is of no use any more. */
  shouldBail?(): boolean;
}

const SEEN_CAP = 2000;

/**
 * How far a user's log of notifications was read, and which of them came already: they arrive live, from the history,
 * or both ways.
 *
 * A live notification says nothing about those before it, which may have come while the client was away. So the cursor
 * follows the live ones only once the history was read up to where the connection began: whoever starts again from the
 * cursor misses nothing, even if the history failed.
 */
export class NotificationSession {
  private readonly seenIds = new Set<string>();
  private readonly backfiller = new SeqBackfiller();
  private completeUpTo = -1;
  private newestSeq = -1;
  /** The end of the log when the connection began; until it is known, anything may be missing. */
  private headSeq = Number.POSITIVE_INFINITY;

  constructor(private readonly onCursorAdvance: (cursor: number) => void = () => {}) {}

  get cursor() {
    return this.completeUpTo;
  }

  /** Where an earlier session stopped. */
  seedCursor(seq: number) {
    this.completeUpTo = seq;
  }

  /** Whether the notification is new, and the caller's to apply. */
  claim({ event_id, seq }: DurableNotification): boolean {
    if (this.seenIds.has(event_id)) return false;
    const [oldest] = this.seenIds;
    if (oldest !== undefined && this.seenIds.size >= SEEN_CAP) this.seenIds.delete(oldest);
    this.seenIds.add(event_id);
    this.newestSeq = Math.max(this.newestSeq, seq);
    this.advance(this.completeUpTo);
    return true;
  }

  /** Reads what the log has up to `headSeq`, with which a connection began. False when some of it is still missing. */
  async backfill(headSeq: number, { fetchPage, applyItems, shouldBail }: NotificationBackfillPorts): Promise<boolean> {
    this.headSeq = headSeq;
    const isComplete = await this.backfiller.run(headSeq, this.completeUpTo, {
      fetchPage: async (cursor) => {
        const page = await fetchPage(cursor);
        return { items: [page], hasMore: page.hasMore };
      },
      processPage: (pages) => {
        applyItems(pages.flatMap((page) => page.notifications).filter((notification) => this.claim(notification)));
        const last = Math.max(...pages.map((page) => page.lastSeq));
        this.advance(last);
        return last;
      },
      shouldBail,
      errorLabel: 'notification',
    });
    if (isComplete) this.advance(headSeq);
    return isComplete;
  }

  private advance(seq: number) {
    const cursor = seq >= this.headSeq ? Math.max(seq, this.newestSeq) : seq;
    if (cursor <= this.completeUpTo) return;
    this.completeUpTo = cursor;
    this.onCursorAdvance(cursor);
  }
}
