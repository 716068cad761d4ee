import type { Link, Root, Text } from 'mdast';
import { SKIP, visit } from 'unist-util-visit';

/** The text of links whose components draw something else. A link without a child would be dropped. */
const UNSEEN = '\u200b';

/** Makes a link for a marker in the text. Its position serves as its key when it is drawn. */
export function linkAt({ position }: Text | Link, index: number, url: string, label = UNSEEN): Link {
  const link: Link = { type: 'link', url, children: [{ type: 'text', value: label }] };
  if (position) {
    const start = { ...position.start, offset: (position.start.offset ?? 0) + index };
    link.position = { start, end: position.end };
  }
  return link;
}

interface Marker {
  /** The text with which all these markers begin. */
  opening: string;
  pattern: RegExp;
  /** Makes the link from what the pattern captures. Null leaves the marker as text. */
  link(captured: string): { url: string; label?: string } | null;
}

export function replaceMarkers(tree: Root, { opening, pattern, link }: Marker) {
  visit(tree, 'text', (node, index, parent) => {
    if (!parent || index === undefined || !node.value.includes(opening)) return;
    const pieces: (Text | Link)[] = [];
    let end = 0;
    for (const marker of node.value.matchAll(pattern)) {
      const made = link(marker[1] as string);
      if (!made) continue;
      if (marker.index > end) pieces.push({ type: 'text', value: node.value.slice(end, marker.index) });
      pieces.push(linkAt(node, marker.index, made.url, made.label));
      end = marker.index + marker[0].length;
    }
    if (pieces.length === 0) return;
    if (end < node.value.length) pieces.push({ type: 'text', value: node.value.slice(end) });
    parent.children.splice(index, 1, ...pieces);
    return [SKIP, index + pieces.length];
  });
}
