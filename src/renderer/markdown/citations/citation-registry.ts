import type { MessageMap } from '@vorn/client-core/feed/chat-message';
import type { CitableItem } from '@vorn/gateway-api/markers';
import type { CitableHint, ToolResultMetadata } from '@vorn/gateway-api/tool-result-metadata';
import { walkPath } from '@vorn/gateway-api/walk-path';
import { useState } from 'react';
import { type CitationRegistry, EMPTY_REGISTRY } from './citation-context';

/** What a connected service's answer holds to be cited; the hint says where. */
export function extractCitables(structured: Record<string, unknown>, hint: CitableHint | null): CitableItem[] {
  if (!hint) return [];
  const found = walkPath(structured, hint.item_path);
  return (Array.isArray(found) ? found : [found]).flatMap((data) => {
    const id = walkPath(data, [hint.id_field]);
    return typeof id === 'string' && id ? [{ kind: hint.kind, id, data }] : [];
  });
}

function citablesOf(meta: ToolResultMetadata): CitableItem[] {
  switch (meta.type) {
    case 'web_search':
      return meta.results.flatMap((hit) => (hit.cite_id ? [{ kind: 'web', id: hit.cite_id, data: hit }] : []));
    case 'web_fetch':
      return meta.pages.flatMap(({ cite_id, title, url, snippet, image }) => {
        if (!cite_id) return [];
        return [
          { kind: 'web', id: cite_id, data: { cite_id, title, url, highlights: snippet ? [snippet] : [], image } },
        ];
      });
    case 'mcp_structured':
      return extractCitables(meta.structured, meta.citation);
    default:
      return [];
  }
}

const citablesByResult = new WeakMap<ToolResultMetadata, readonly CitableItem[]>();

/** What a tool's result brought to be cited. Each result is looked through once. */
export function citablesFromResultMetadata(meta: ToolResultMetadata | null | undefined): readonly CitableItem[] {
  if (!meta) return [];
  const known = citablesByResult.get(meta);
  if (known) return known;
  const found = citablesOf(meta);
  citablesByResult.set(meta, found);
  return found;
}

/** Answers `previous` where nothing in it would change, so that citations are not drawn anew for streamed text. */
export function buildCitationRegistry(
  messages: MessageMap | null | undefined,
  previous = EMPTY_REGISTRY,
): CitationRegistry {
  const registry = new Map<string, CitableItem>();
  for (const { kind } of messages?.values() ?? []) {
    if (kind.type !== 'tool') continue;
    for (const { resultMetadata } of kind.toolCalls) {
      for (const item of citablesFromResultMetadata(resultMetadata)) registry.set(item.id, item);
    }
  }
  const isSame = registry.size === previous.size && [...registry].every(([id, item]) => previous.get(id) === item);
  return isSame ? previous : registry;
}

/** What a thread's transcript provides through `CitationContext`. */
export function useCitationRegistry(messages: MessageMap | null | undefined): CitationRegistry {
  const [registry, setRegistry] = useState(EMPTY_REGISTRY);
  const current = buildCitationRegistry(messages, registry);
  if (current !== registry) setRegistry(current);
  return current;
}
