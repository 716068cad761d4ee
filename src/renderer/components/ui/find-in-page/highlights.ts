import { createLocator, type Match } from './match-place';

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

/** How many matches are painted. Each costs time whenever the page changes. */
const MAX_PAINTED = 500;

/**
 * Highlights matches without changing the page's elements. If there are too many, only those around the active one, and
 * as many in lines that are drawn only near the view.
 */
export function paintMatches(matches: readonly Match[], active: number) {
  const start = Math.max(0, active - MAX_PAINTED / 2);
  const locate = createLocator();
  let elsewhere = 0;
  const painted = matches.flatMap((match, index) => {
    const isAround = index >= start && index < start + MAX_PAINTED;
    if (!isAround && (match.startContainer instanceof Text || elsewhere === MAX_PAINTED)) return [];
    const place = locate(match);
    if (place && !isAround) elsewhere++;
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
