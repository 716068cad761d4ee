import { createCutOffTest } from './cut-off';
import { findMatches } from './find-matches';
import { linesReaderOf, onLinesDrawn } from './findable-lines';
import { adoptHighlightStyles, clearMatches, paintMatches } from './highlights';
import { createLocator, firstFrom, isSamePlace, type Match, nodeAt, type PlacedLine } from './match-place';
import { createPace } from './pace';
import { type CollectedText, collectText, FIND_EXCLUDE_ATTR, isVisible } from './page-text';
import { parentOf, scrollParentOf, scrollPlaceIntoView, scrollRangeIntoView } from './scrolling';

/** The shortest time between two readings of the page's text, which changes all the time while an answer streams in. */
const REFRESH_MS = 500;
/** After this many frames without a move, the rows around a match have their final height. */
const CALM_FRAMES = 3;
/** How long a line may take to be drawn: a long text draws those above it first, step by step. */
const MOST_FRAMES = 300;
/** The height of a line that isn't drawn. */
const LINE_PX = 18;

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

  /** `begin`: the element from which on people look for a word first. Without it, that is the top of the window. */
  constructor(
    private readonly onFound: (found: Found) => void,
    private readonly begin: Element | null = null,
  ) {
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
    let frame = 0;
    const repaint = () => {
      cancelAnimationFrame(frame);
      frame = requestAnimationFrame(() => paintMatches(this.matches, this.found.current));
    };
    document.addEventListener('scroll', repaint, { capture: true, signal });
    const unfollow = onLinesDrawn((text) => {
      repaint();
      if (this.text?.readers.get(text) !== linesReaderOf(text)) onChange();
    });
    signal.addEventListener('abort', () => {
      observer.disconnect();
      unfollow();
      cancelAnimationFrame(frame);
    });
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
    let current = last ? nearestTo(last, matches) : -1;
    // Code is drawn again when its colours arrive, and then has the same matches in other nodes.
    if (current < 0 && !isNew && matches.length === this.matches.length) ({ current } = this.found);
    if (current < 0) current = firstInView(matches, this.begin);
    this.matches = matches;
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

/** Returns the index of the match in the same place, though others may have written before it there, or else -1. */
function nearestTo({ startContainer, startOffset }: Match, matches: readonly Match[]) {
  let [nearest, least] = [-1, Number.POSITIVE_INFINITY];
  for (const [index, match] of matches.entries()) {
    const distance = Math.abs(match.startOffset - startOffset);
    if (distance < least && isSamePlace(match.startContainer, startContainer)) [nearest, least] = [index, distance];
  }
  return nearest;
}

/** Whether a match still exists and can be seen. Its text may have changed since it was read, or turn out to be hidden. */
function isStanding(match: Match) {
  const { startContainer, endContainer, startOffset, endOffset } = match;
  const parent = startContainer instanceof Text ? parentOf(startContainer) : startContainer.element;
  const isThere = (container: Text | PlacedLine, offset: number) =>
    container instanceof Text
      ? container.isConnected && offset <= container.length
      : linesReaderOf(container.element)?.().some(({ id }) => id === container.id);
  const isWhole = isThere(startContainer, startOffset) && isThere(endContainer, endOffset);
  return isWhole && parent !== null && isVisible(parent) && !createCutOffTest()(match);
}

/** Returns the index of the first match in or below the view, judged below a thread's title, or else 0. */
function firstInView(matches: readonly Match[], begin: Element | null) {
  const low = firstFrom(begin?.isConnected ? begin : nodeAt(innerWidth / 2, 100), matches);
  const first = matches[low]?.startContainer;
  if (!first) return 0;
  if (first instanceof Text) return low;
  const { element } = first;
  const hidden = visibleTop(element) - element.getBoundingClientRect().top;
  const inView = matches.findIndex(
    ({ startContainer: line }) => !(line instanceof Text) && line.element === element && line.top >= hidden,
  );
  return inView < 0 ? low : inView;
}

/** Returns where the window begins to show an element that may be scrolled, in pixels. */
function visibleTop(element: Element): number {
  const scroller = scrollParentOf(element);
  return scroller ? Math.max(scroller.getBoundingClientRect().top, visibleTop(scroller)) : 0;
}

/** Scrolls until the match stays in view: rows get their real height only near the view, and then move it away. */
async function keepInView(match: Match, signal: AbortSignal) {
  for (let [frame, calm] = [0, 0]; calm < CALM_FRAMES && frame < MOST_FRAMES && !signal.aborted; frame++) {
    calm = scrollTo(match) ? 0 : calm + 1;
    await new Promise(requestAnimationFrame);
  }
}

/** Returns whether anything had to move, or is still to be drawn. */
function scrollTo(match: Match): boolean {
  const place = createLocator()(match);
  if (place) {
    const range = new Range();
    range.setStart(place.startContainer, place.startOffset);
    range.setEnd(place.endContainer, place.endOffset);
    return scrollRangeIntoView(range);
  }
  const { startContainer: line } = match;
  const last = line instanceof Text ? null : linesReaderOf(line.element)?.().at(-1);
  if (line instanceof Text || !last) return false;
  scrollPlaceIntoView(line.element, () => {
    // From the end, since lines that are drawn may be higher than they were expected to be.
    const { left, bottom } = line.element.getBoundingClientRect();
    return new DOMRect(left, bottom - (last.top - line.top) - LINE_PX, 0, LINE_PX);
  });
  return true;
}
