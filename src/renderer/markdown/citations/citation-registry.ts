import type { ChatMessage, MessageMap } from '@vorn/client-core/feed/chat-message';
import { areRowsAlike } from '@vorn/client-core/feed/message-rows';
import type { CitableItem } from '@vorn/gateway-api/markers';
import type { CitableHint, ToolResultMetadata } from '@vorn/gateway-api/tool-result-metadata';
import { walkPath } from '@vorn/gateway-api/walk-path';
import { type CitationRegistry, EMPTY_REGISTRY } from './citation-context';

type Citables = readonly CitableItem[];

/** Returns what can be cited in a connected service's result. The hint says where it is. */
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

const citablesByResult = new WeakMap<ToolResultMetadata, Citables>();

/** Returns what can be cited in a tool's result. Each result is searched once. */
export function citablesFromResultMetadata(meta: ToolResultMetadata | null | undefined): Citables {
  if (!meta) return [];
  const known = citablesByResult.get(meta);
  if (known) return known;
  const found = citablesOf(meta);
  citablesByResult.set(meta, found);
  return found;
}

/** One list for each result in which something can be cited. */
function citablesIn(messages: MessageMap | null | undefined): Citables[] {
  const lists: Citables[] = [];
  for (const { kind } of messages?.values() ?? []) {
    if (kind.type !== 'tool') continue;
    for (const { resultMetadata } of kind.toolCalls) {
      const found = citablesFromResultMetadata(resultMetadata);
      if (found.length > 0) lists.push(found);
    }
  }
  return lists;
}

/** All that can be cited in a thread's messages, by id. Of two things with one id, the later counts. */
export const buildCitationRegistry = (messages: MessageMap | null | undefined): CitationRegistry =>
  new Map(citablesIn(messages).flatMap((list) => list.map((item) => [item.id, item])));

/**
 * Makes a selector for the registry of a growing transcript. It returns the same one until a result brings something
 * new, so that streamed words don't redraw the citations.
 */
export function createCitationSelector(): (messages: MessageMap | undefined) => CitationRegistry {
  let latest: MessageMap | undefined;
  let lists: Citables[] = [];
  let registry = EMPTY_REGISTRY;
  return (messages) => {
    const hasNoNews = messages === latest || areRowsAlike(latest, messages, areWithoutCalls);
    latest = messages;
    if (hasNoNews) return registry;
    const found = citablesIn(messages);
    if (found.length !== lists.length || found.some((list, index) => list !== lists[index])) {
      registry = buildCitationRegistry(messages);
      lists = found;
    }
    return registry;
  };
}

const areWithoutCalls = (...rows: ChatMessage[]) => rows.every(({ kind }) => kind.type !== 'tool');
