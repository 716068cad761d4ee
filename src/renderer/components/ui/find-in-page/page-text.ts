import { linesReaderOf } from './findable-lines';
import type { PlacedLine } from './match-place';
import type { Pace } from './pace';

/** Marks an element that is not searched, nor anything in it. */
export const FIND_EXCLUDE_ATTR = 'data-find-exclude';

const SKIPPED_TAGS = new Set([
  'SCRIPT',
  'STYLE',
  'NOSCRIPT',
  'TEMPLATE',
  'TEXTAREA',
  'INPUT',
  'SELECT',
  'OPTION',
  'svg', // every glyph
]);

/** Elements that end a word. */
const BLOCK_TAGS = new Set(
  `ADDRESS ARTICLE ASIDE BLOCKQUOTE BR BUTTON DD DETAILS DIV DL DT FIELDSET FIGCAPTION FIGURE FOOTER FORM H1 H2 H3 H4
  H5 H6 HEADER HR LI MAIN NAV OL P PRE SECTION SUMMARY TABLE TBODY TD TFOOT TH THEAD TR UL`.split(/\s+/),
);

export interface Segment {
  node: Text | PlacedLine;
  /** The offset in the whole text at which this node begins. */
  start: number;
  /** Whether it is in a row outside the view. */
  isUnseen: boolean;
}

export interface CollectedText {
  /** The text of the page, with a line feed between blocks. */
  text: string;
  segments: Segment[];
  /** The shadow roots that were read. */
  shadowRoots: ShadowRoot[];
  /** What the lines of partly drawn texts were read with. */
  readers: Map<Element, unknown>;
}

/** Marks between the nodes that are still to be read. */
const BOUNDARY = Symbol('boundary');
const END_OF_UNSEEN = Symbol('end of unseen');

/**
 * Reads the visible text of the page. Rows outside the view have no styles yet, and computing them takes seconds in a
 * long conversation. So all their text is read, and whether a match can be seen is decided when the user comes to it.
 */
export async function collectText(root: Node, pace: Pace): Promise<CollectedText> {
  const pieces: string[] = [];
  const segments: Segment[] = [];
  const shadowRoots: ShadowRoot[] = [];
  const readers: CollectedText['readers'] = new Map();
  let length = 0;
  let isAtBoundary = true;
  let isUnseen = false;

  /** The nodes that are still to be read, the next one last. */
  const ahead: (Node | symbol)[] = [root];
  const append = (text: string) => {
    pieces.push(text);
    length += text.length;
  };
  const enter = ({ lastChild }: Node) => {
    for (let child = lastChild; child; child = child.previousSibling) ahead.push(child);
  };

  for (let next = ahead.pop(); next !== undefined; next = ahead.pop()) {
    if (pace.isDue()) await pace.rest();
    if (next === BOUNDARY) {
      if (!isAtBoundary) append('\n');
      isAtBoundary = true;
    } else if (next === END_OF_UNSEEN) {
      isUnseen = false;
    } else if (next instanceof Text) {
      if (next.data === '') continue;
      segments.push({ node: next, start: length, isUnseen });
      append(next.data);
      if (/\S/.test(next.data)) isAtBoundary = false;
    } else if (next instanceof ShadowRoot) {
      shadowRoots.push(next);
      enter(next);
    } else if (next instanceof DocumentFragment) {
      enter(next);
    } else if (next instanceof Element) {
      const readLines = linesReaderOf(next);
      if (next.hasAttribute('inert')) continue; // covered, folded or on its way out
      if (SKIPPED_TAGS.has(next.tagName) || (next.hasAttribute(FIND_EXCLUDE_ATTR) && !readLines)) continue;
      if (!isUnseen) {
        if (!isVisible(next)) continue;
        const { contentVisibility } = getComputedStyle(next);
        if (contentVisibility === 'hidden') continue; // a hidden conversation that is kept mounted
        if (contentVisibility === 'auto' && isOutsideWindow(next)) {
          isUnseen = true;
          ahead.push(END_OF_UNSEEN);
        }
      }
      if (readLines) {
        readers.set(next, readLines);
        if (!isAtBoundary) append('\n');
        for (const line of readLines()) {
          segments.push({ node: { ...line, element: next }, start: length, isUnseen });
          append(`${line.text}\n`);
        }
        isAtBoundary = true;
        continue;
      }
      const isBlock = BLOCK_TAGS.has(next.tagName);
      if (isBlock) ahead.push(BOUNDARY);
      if (next.shadowRoot) ahead.push(next.shadowRoot);
      else if (next instanceof HTMLSlotElement) ahead.push(...next.assignedNodes({ flatten: true }).reverse());
      else enter(next);
      if (isBlock) ahead.push(BOUNDARY);
    }
  }
  return { text: pieces.join(''), segments, shadowRoots, readers };
}

export function isVisible(element: Element) {
  if (element.checkVisibility({ visibilityProperty: true, opacityProperty: true })) return true;
  const { display, visibility } = getComputedStyle(element);
  return display === 'contents' && visibility === 'visible'; // it has no box of its own
}

function isOutsideWindow(element: Element) {
  const { top, bottom, left, right } = element.getBoundingClientRect();
  return bottom < 0 || top > innerHeight || right < 0 || left > innerWidth;
}
