import { firstIndex } from '@vorn/client-core/text/first-index';
import { drawnLines, type FindableLine } from './findable-lines';

/** A line that may not be drawn, and the element of its text. */
export interface PlacedLine extends FindableLine {
  element: Element;
}

/** The ends of a match, in the form of a static range. */
export interface Match {
  startContainer: Text | PlacedLine;
  startOffset: number;
  endContainer: Text | PlacedLine;
  endOffset: number;
}

/** Whether both are the same place, though the text there may have changed. */
export const isSamePlace = (a: Text | PlacedLine, b: Text | PlacedLine) =>
  a === b || (!(a instanceof Text) && !(b instanceof Text) && a.element === b.element && a.id === b.id);

/** Returns what finds a match on the page, as it is now. That returns null for lines that aren't drawn, or have changed. */
export function createLocator(): (match: Match) => StaticRangeInit | null {
  const drawn = new Map<Element, ReturnType<typeof drawnLines>>();
  const locate = (container: Text | PlacedLine, offset: number): [Text, number] | null => {
    if (container instanceof Text) return offset <= container.length ? [container, offset] : null;
    const { element, id, text } = container;
    const lines = drawn.get(element) ?? drawnLines(element);
    drawn.set(element, lines);
    const line = lines.get(id);
    if (!line) return null;
    const nodes = document.createTreeWalker(element, NodeFilter.SHOW_TEXT);
    nodes.currentNode = line;
    let rest = text.slice(0, offset);
    for (let node = nodes.nextNode() as Text | null; node; node = nodes.nextNode() as Text | null) {
      if (!rest.startsWith(node.data.slice(0, rest.length))) return null;
      if (rest.length <= node.length) return [node, rest.length];
      rest = rest.slice(node.length);
    }
    return null;
  };
  return ({ startContainer, startOffset, endContainer, endOffset }) => {
    const start = locate(startContainer, startOffset);
    const end = start && locate(endContainer, endOffset);
    if (!end) return null;
    return { startContainer: start[0], startOffset: start[1], endContainer: end[0], endOffset: end[1] };
  };
}

/** Returns what stands at a point of the window. */
export const nodeAt = (x: number, y: number) => document.caretPositionFromPoint(x, y)?.offsetNode;

/** Returns the index of the first match that doesn't stand before the node. */
export const firstFrom = (node: Node | undefined, matches: readonly Match[]) =>
  firstIndex(matches, ({ startContainer }) => {
    const position = node?.compareDocumentPosition(inDocument(startContainer)) ?? 0;
    const isAround = (position & Node.DOCUMENT_POSITION_CONTAINS) !== 0; // a text whose lines are drawn only in view
    return isAround || (position & Node.DOCUMENT_POSITION_PRECEDING) === 0;
  });

/** Returns the node, or the host of the shadow tree in which it is. */
function inDocument(place: Node | PlacedLine): Node {
  const node = place instanceof Node ? place : place.element;
  const root = node.getRootNode();
  return root instanceof ShadowRoot ? inDocument(root.host) : node;
}
