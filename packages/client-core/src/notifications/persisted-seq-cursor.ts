import type { CursorStorage } from './notification-socket';

const SEQ_KEY_PREFIX = 'vorn.lastNotificationSeq.';

/**
 * A position in each user's log that outlives the window. Failures of the storage stay here: a position that is lost only
 * makes the client read more of the log again than it had to.
 */
export class PersistedSeqCursor {
  private mutations: Promise<void> = Promise.resolve();

  constructor(private readonly storage: CursorStorage) {}

  key(environment: string, userId: string) {
    return `${SEQ_KEY_PREFIX}${environment}.${userId}`;
  }

  /** Waits for all earlier changes. Returns -1 when no position is stored. */
  async load(environment: string, userId: string): Promise<number> {
    await this.mutations;
    const text = await this.storage.get(this.key(environment, userId)).catch(() => null);
    const seq = Number(text || Number.NaN);
    return Number.isFinite(seq) && seq >= -1 ? seq : -1;
  }

  save(environment: string, userId: string, seq: number) {
    this.mutate(() => this.storage.set(this.key(environment, userId), String(seq)));
  }

  /** Removes the positions of all environments and users. */
  clearAll() {
    this.mutate(() => this.storage.removeByPrefix(SEQ_KEY_PREFIX));
  }

  private mutate(change: () => Promise<void>) {
    this.mutations = this.mutations.then(change).catch(() => {});
  }
}
