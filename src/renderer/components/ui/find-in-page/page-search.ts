import { adoptHighlightStyles, clearMatches, paintMatches } from './highlights';
import { createPace } from './pace';
import { type CollectedText, collectText, FIND_EXCLUDE_ATTR, findMatches, isVisible, type Match } from './page-text';
import { parentOf, scrollRangeIntoView } from './scrolling';

/** The shortest time between two readings of the page's text, which changes all the time while an answer streams in. */
const REFRESH_MS = 500;
/** After this many frames without a move, the rows around a match have their final height. */
const CALM_FRAMES = 3;

export interface Found {
  query: string;
  count: number;
  /** The index of the current match. */
  current: number;
}

export const NOTHING_FOUND: Found = { query: '', count: 0, current: 0 };

/**
 * Searches the page while the find bar is open. The page's text is read in the background, and again whenever it
 * changes. Each query searches the text that was read last. A new query aborts the one before, but not the reading.
 */
export class PageSearch {
  private query = '';
  private text: CollectedText | null = null;
  private matches: Match[] = [];
  private found = NOTHING_FOUND;

  private readonly open = new AbortController();
  private finding = new AbortController();
  private showing = new AbortController();

  constructor(private readonly onFound: (found: Found) => void) {
    void this.keepReading(this.open.signal);
  }

  search(query: string) {
    this.query = query;
    void this.find();
  }

  /** Goes to the next or previous match. After the last one, the first follows. */
  step(by: 1 | -1) {
    const { query, current } = this.found;
    if (query !== this.query) return; // the new query will show its first match itself
    this.show(current + by, by);
  }

  close() {
    for (const work of [this.open, this.finding, this.showing]) work.abort();
    clearMatches();
  }

  private async keepReading(signal: AbortSignal) {
    let onChange = () => {};
    const observer = new MutationObserver((records) => {
      if (records.some(({ target }) => !isExcluded(target))) onChange();
    });
    signal.addEventListener('abort', () => observer.disconnect());
    const cover = (root: Document | ShadowRoot) => {
      adoptHighlightStyles(root);
      // Styles are left out: edge fades and animations write them all the time.
      const attributeFilter = ['class', 'hidden', 'inert'];
      observer.observe(root, { subtree: true, childList: true, characterData: true, attributeFilter });
    };

    cover(document);
    while (!signal.aborted) {
      const change = new Promise<void>((resolve) => {
        onChange = resolve;
      });
      this.text = await collectText(document.body, createPace(signal));
      if (signal.aborted) return;
      this.text.shadowRoots.forEach(cover);
      void this.find();
      await change;
      await new Promise((resolve) => setTimeout(resolve, REFRESH_MS));
    }
  }

  private async find() {
    this.finding.abort();
    this.finding = new AbortController();
    const pace = createPace(this.finding.signal);
    const { text, query } = this;
    if (!text) return; // the search follows once the page has been read
    const matches = await findMatches(text, query, pace);
    await pace.rest(); // painting takes its own turn

    const isNew = query !== this.found.query;
    const last = this.matches[this.found.current];
    const same = matches.findIndex(
      ({ startContainer, startOffset }) => startContainer === last?.startContainer && startOffset === last.startOffset,
    );
    this.matches = matches;
    const current = same < 0 ? firstInView(matches) : same;
    if (isNew) this.show(current, 1);
    else this.report(current);
  }

  private show(index: number, by: 1 | -1) {
    this.showing.abort();
    const { matches } = this;
    let at = index;
    while (matches.length > 0) {
      at = (at + matches.length) % matches.length;
      const match = matches[at];
      if (match && isStanding(match)) {
        this.showing = new AbortController();
        void keepInView(match, this.showing.signal);
        return this.report(at);
      }
      matches.splice(at, 1);
      if (by < 0) at--;
    }
    this.report(0);
  }

  private report(current: number) {
    paintMatches(this.matches, current);
    this.found = { query: this.query, count: this.matches.length, current };
    this.onFound(this.found);
  }
}

const isExcluded = (node: Node) => (node instanceof Element ? node : parentOf(node))?.closest(`[${FIND_EXCLUDE_ATTR}]`);

/** Whether a match still exists and can be seen. Its text may have changed since it was read, or turn out to be hidden. */
function isStanding({ startContainer, endContainer, startOffset, endOffset }: Match) {
  const parent = parentOf(startContainer);
  return (
    startContainer.isConnected &&
    endContainer.isConnected &&
    startOffset <= startContainer.length &&
    endOffset <= endContainer.length &&
    parent !== null &&
    isVisible(parent)
  );
}

/** Returns the index of the first match in or below the view, judged by the middle of the window, or else 0. */
function firstInView(matches: readonly Match[]) {
  const top = document.caretPositionFromPoint(innerWidth / 2, 60)?.offsetNode;
  const isBelow = ({ startContainer }: Match) =>
    top && !(top.compareDocumentPosition(inDocument(startContainer)) & Node.DOCUMENT_POSITION_PRECEDING);
  let [low, high] = [0, matches.length];
  while (low < high) {
    const middle = Math.floor((low + high) / 2);
    const match = matches[middle];
    if (match && isBelow(match)) high = middle;
    else low = middle + 1;
  }
  return low < matches.length ? low : 0;
}

/** Returns the node, or the host of the shadow tree in which it is. */
function inDocument(node: Node): Node {
  const root = node.getRootNode();
  return root instanceof ShadowRoot ? inDocument(root.host) : node;
}

/** Scrolls until the match stays in view: rows get their real height only near the view, and then move it away. */
async function keepInView(match: Match, signal: AbortSignal) {
  const range = new Range();
  range.setStart(match.startContainer, match.startOffset);
  range.setEnd(match.endContainer, match.endOffset);
  for (let calm = 0; calm < CALM_FRAMES && !signal.aborted; ) {
    calm = scrollRangeIntoView(range) ? 0 : calm + 1;
    await new Promise(requestAnimationFrame);
  }
}
