import { createLocator, firstFrom, type Match, nodeAt } from './match-place';

export const MATCH_HIGHLIGHT = 'vorn-find-match';
export const ACTIVE_HIGHLIGHT = 'vorn-find-active';

let sheet: CSSStyleSheet | undefined;

function highlightSheet(): CSSStyleSheet {
  if (!sheet) {
    sheet = new CSSStyleSheet();
    sheet.replaceSync(`
      ::highlight(${MATCH_HIGHLIGHT}) { background: color-mix(in srgb, var(--color-accent) 35%, transparent); }
      ::highlight(${ACTIVE_HIGHLIGHT}) { background: var(--color-accent); color: #1c1c1c; }
    `);
  }
  return sheet;
}

/** Adds the styles of matches to the document or a shadow root. The document's own don't reach the roots of diffs. */
export function adoptHighlightStyles(root: DocumentOrShadowRoot) {
  if (!root.adoptedStyleSheets.includes(highlightSheet())) root.adoptedStyleSheets.push(highlightSheet());
}

/** How many matches are painted around the middle of a column. Each costs time whenever the page changes. */
const MAX_PAINTED = 500;
/** Where the sidebar, the conversation and the side panel are, as parts of the window's width. */
const COLUMNS = [0.1, 0.5, 0.9];

/** Highlights matches without changing the page's elements. If there are too many, only those in and around the view. */
export function paintMatches(matches: readonly Match[], active: number) {
  const middles = COLUMNS.map((column) => firstFrom(nodeAt(innerWidth * column, innerHeight / 2), matches));
  const locate = createLocator();
  const painted = matches.flatMap((match, index) => {
    // Lines that aren't in the page are drawn only near the view.
    const isNear =
      !(match.startContainer instanceof Text) || middles.some((middle) => Math.abs(index - middle) < MAX_PAINTED / 2);
    const place = isNear && locate(match);
    return place ? new StaticRange(place) : [];
  });
  CSS.highlights.set(MATCH_HIGHLIGHT, new Highlight(...painted));
  const current = matches[active] && locate(matches[active]);
  if (!current) return void CSS.highlights.delete(ACTIVE_HIGHLIGHT);
  const highlight = new Highlight(new StaticRange(current));
  highlight.priority = 1; // above the highlight of all matches
  CSS.highlights.set(ACTIVE_HIGHLIGHT, highlight);
}

/** Returns where the active match stands in the window. */
export function placeOfActiveMatch(): DOMRect | null {
  const [match] = CSS.highlights.get(ACTIVE_HIGHLIGHT) ?? [];
  if (!match) return null;
  const range = new Range();
  range.setStart(match.startContainer, match.startOffset);
  range.setEnd(match.endContainer, match.endOffset);
  return range.getBoundingClientRect();
}

export function clearMatches() {
  CSS.highlights.delete(MATCH_HIGHLIGHT);
  CSS.highlights.delete(ACTIVE_HIGHLIGHT);
}
