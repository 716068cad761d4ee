/**
 * Notices frames that got lost between the gateway's publisher and this socket, by the counter that live frames carry.
 * Its baseline is read before the socket's subscription begins, so even a loss before the first frame shows.
 */
export class ChannelSeqTracker {
  /** The last number seen. Negative while there is nothing to compare with. */
  private last = -1;

  seed(baseline: number) {
    this.last = baseline;
  }

  /** Returns "gap" when frames were lost, and "reset" when the gateway's counter started again. Each is reported once. */
  observe(seq: number | undefined): 'gap' | 'reset' | null {
    if (seq === undefined || this.last < 0) return null;
    const expected = this.last + 1;
    this.last = seq;
    if (seq === expected) return null;
    return seq > expected ? 'gap' : 'reset';
  }
}
