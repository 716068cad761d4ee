export interface BackfillRunConfig<Item> {
  /** The log after `cursor`, oldest first. */
  fetchPage(cursor: number): Promise<{ items: Item[]; hasMore: boolean }>;
  /** Applies a page and returns its highest `seq`; -1 when there is none. */
  processPage(items: Item[]): number;
  /** The run is of no use any more: what it is waiting for will not be applied. */
  shouldBail?(): boolean;
  errorLabel?: string;
}

/**
 * Reads a durable log forward up to a target, one page at a time. Targets that are asked for during a run prolong it,
 * so that a burst of them costs no more than one. The run goes by its own cursor alone: live events that arrive
 * meanwhile lie beyond the very hole that it is there to fill.
 */
export class SeqBackfiller {
  /** -1 while nothing runs. */
  private target = -1;
  private running = Promise.resolve(true);

  /**
   * Resolves when the run ends, and never rejects. True: all that the log has up to the target was applied. False: a
   * page failed, or the run bailed out.
   */
  run<Item>(headSeq: number, afterSeq: number, config: BackfillRunConfig<Item>): Promise<boolean> {
    const isRunning = this.target >= 0;
    this.target = Math.max(this.target, headSeq);
    if (!isRunning) this.running = this.readOn(afterSeq, config);
    return this.running;
  }

  private async readOn<Item>(cursor: number, config: BackfillRunConfig<Item>): Promise<boolean> {
    const { fetchPage, processPage, shouldBail = () => false, errorLabel = 'seq-backfill' } = config;
    try {
      while (cursor < this.target) {
        const { target } = this;
        if (shouldBail()) return false;
        const { items, hasMore } = await fetchPage(cursor);
        if (shouldBail()) return false;
        const last = processPage(items);
        const isAtEnd = !hasMore || last <= cursor; // or else a confused server would be asked for ever
        if (isAtEnd && target === this.target) return true;
        cursor = Math.max(cursor, last);
      }
      return true;
    } catch (error) {
      console.error(`[${errorLabel}] failed:`, error);
      return false;
    } finally {
      this.target = -1;
    }
  }
}
