import { type CitableItem, parseRefToken, resolveToken } from '@vorn/gateway-api/markers';
import { useContext } from 'react';
import { useMarkdownSources } from '../../store/markdown-context';
import { hostLabel } from '../images/favicon';
import { CitationContext } from './citation-context';

/** The kinds of things that have a chip. Other things show as their keys. */
const RENDERABLE_KINDS: ReadonlySet<string> = new Set(['web', 'linear', 'github_pr']);
const URL_KIND = 'url';
const URL_RE = /^https?:\/\//i;

const isRenderable = (item: CitableItem | null | undefined): item is CitableItem =>
  item !== null && item !== undefined && RENDERABLE_KINDS.has(item.kind);

interface ResolvedReferences {
  /** In the order of their tokens. */
  items: CitableItem[];
  /** The keys of all tokens that could not be resolved, as one text. */
  fallback: string | null;
}

/** Resolves the agent's citations, from the thread's own results or else through the gateway. */
export function useResolvedReferences(citeIds: readonly string[]): ResolvedReferences {
  const registry = useContext(CitationContext);
  const missing = citeIds.filter((token) => !isRenderable(resolveToken(registry, token)));
  const resolved = useMarkdownSources().useReferences(missing);

  const items: CitableItem[] = [];
  const unresolved: string[] = [];
  for (const token of citeIds) {
    const known = resolveToken(registry, token) ?? resolved.get(token);
    const item = isRenderable(known) ? known : urlChipItem(token);
    if (item) items.push(item);
    else unresolved.push(token);
  }
  return { items, fallback: fallbackKeyText(unresolved) };
}

/** Makes the item for a cited web address, which nobody has to resolve. Null for other tokens. */
export function urlChipItem(token: string): CitableItem | null {
  const { kind, key } = parseRefToken(token);
  const url = kind === URL_KIND ? key : URL_RE.test(token) ? token : null;
  if (url === null) return null;
  return { kind: 'web', id: url, data: { cite_id: url, title: hostLabel(url), url, highlights: [] } };
}

export function fallbackKeyText(unresolved: readonly string[]): string | null {
  return unresolved.map((token) => parseRefToken(token).key).join(' ') || null;
}
