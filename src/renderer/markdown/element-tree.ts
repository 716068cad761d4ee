import type { ElementContent, Nodes } from 'hast';
import { CITE_CARD_PREFIX, splitCitePayload } from './syntax/citations';

export function hastText(node: Nodes | undefined): string {
  if (!node) return '';
  if (node.type === 'text') return node.value;
  return 'children' in node ? node.children.map(hastText).join('') : '';
}

/** The cited keys of a paragraph that holds nothing but citations; null for any other. */
export function cardKeysFromParagraph(node: { children?: ElementContent[] } | undefined): string[] | null {
  const keys: string[] = [];
  for (const child of node?.children ?? []) {
    if (child.type === 'text' && child.value.trim() === '') continue;
    if (child.type !== 'element') return null;
    if (child.tagName === 'br') continue;
    const { href } = child.properties;
    if (child.tagName !== 'a' || typeof href !== 'string' || !href.startsWith(CITE_CARD_PREFIX)) return null;
    keys.push(...splitCitePayload(href.slice(CITE_CARD_PREFIX.length)));
  }
  return keys.length > 0 ? keys : null;
}
