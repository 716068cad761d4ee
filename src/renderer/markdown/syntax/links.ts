import type { Link, Root, Text } from 'mdast';
import { SKIP, visit } from 'unist-util-visit';

/** Without a child the link would be dropped. What draws it does not show this one. */
const UNSEEN = '\u200b';

/** A link that the text does not write as one. Where it begins tells it from its neighbours when it is drawn again. */
export function linkAt({ position }: Text | Link, index: number, url: string, label = UNSEEN): Link {
  const link: Link = { type: 'link', url, children: [{ type: 'text', value: label }] };
  if (position) {
    const start = { ...position.start, offset: (position.start.offset ?? 0) + index };
    link.position = { start, end: position.end };
  }
  return link;
}

interface Marker {
  /** How all of them begin. */
  opening: string;
  pattern: RegExp;
  /** Of what the pattern captures; null leaves the marker as it is written. */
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
