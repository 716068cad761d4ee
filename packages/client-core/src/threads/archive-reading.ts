/**
 * How far the service's list of archived threads has been read. Threads come into the list and leave it meanwhile: a
 * place that is too early repeats some, one that is too late would miss some for good.
 */
export class ArchiveReading {
  /** Where the next page begins. */
  position = 0;
  private pages = 0;
  private changes = 0;

  beginPage() {
    this.pages += 1;
    const { pages, changes } = this;
    const isNewest = () => pages === this.pages;
    return {
      isNewest,
      /** The list is known to be the one that was asked for: the page's place and the total hold. */
      isUndisturbed: () => isNewest() && changes === this.changes,
    };
  }

  /** The total after `change` threads were archived, or restored or deleted when it is negative. */
  recount(total: number, change: number): number {
    if (change === 0) return total;
    this.changes += 1;
    this.position = Math.max(0, this.position + Math.min(change, 0));
    return Math.max(0, total + change);
  }
}
