import type { ChatMessage, MessageMap } from '@vorn/client-core/feed/chat-message';
import { selectThreadMessages } from '@vorn/client-core/feed/messages-slice';
import { areSame } from '@vorn/client-core/store/are-same';
import type { VornState } from '@vorn/client-core/store/vorn-store';
import { rowSourceIds } from '@vorn/client-core/transcript/row-keys';
import { useMemo } from 'react';
import { useVornStore } from '../../store/session/session-scope';
import type { Row } from './turns';

type Sources = readonly ChatMessage[];

/**
 * Returns the messages of each row. There is one subscription for all rows, since every subscription is called at each
 * change of the store.
 */
export function useRowSources(threadId: string, rows: readonly Row[]): readonly Sources[] {
  return useVornStore(useMemo(() => selectSources(threadId, rows), [threadId, rows]));
}

/** Makes a selector that returns the same lists until one of their messages changes. */
function selectSources(threadId: string, rows: readonly Row[]) {
  const ids = rows.map(({ key }) => rowSourceIds(key));
  const allIds = new Set(ids.flat());
  let latestMessages: MessageMap | undefined;
  let latest: readonly Sources[] = ids.map(() => []);
  return (state: VornState) => {
    const messages = selectThreadMessages(state, threadId);
    if (messages === latestMessages) return latest;
    const changed = changedIds(latestMessages, messages);
    latestMessages = messages;
    if (changed && !changed.some((id) => allIds.has(id))) return latest;
    const next = ids.map((own, index) => {
      const sources = own.flatMap((id) => messages?.get(id) ?? []);
      const before = latest[index] ?? [];
      return areSame(before, sources) ? before : sources;
    });
    if (!areSame(latest, next)) latest = next;
    return latest;
  };
}

interface Comparison {
  before: MessageMap | undefined;
  after: MessageMap | undefined;
  changed: readonly string[] | null;
}

const NOTHING: Comparison = { before: undefined, after: undefined, changed: [] };
let latestComparison = NOTHING;

/**
 * Returns the ids of the messages that have changed, if all others stayed in their places, as when a word comes in.
 * Returns null after any other change. All parts of a transcript ask at once, so the latest answer is kept.
 */
function changedIds(before: MessageMap | undefined, after: MessageMap | undefined): readonly string[] | null {
  if (latestComparison.before !== before || latestComparison.after !== after) {
    latestComparison = { before, after, changed: compare(before, after) };
    queueMicrotask(() => {
      latestComparison = NOTHING; // else it would keep a closed transcript in memory
    });
  }
  return latestComparison.changed;
}

function compare(before: MessageMap | undefined, after: MessageMap | undefined): string[] | null {
  if (!before || before.size !== after?.size) return null;
  const changed: string[] = [];
  const earlier = before.values();
  for (const message of after.values()) {
    const { value } = earlier.next();
    if (value === message) continue;
    if (value?.id !== message.id) return null;
    changed.push(message.id);
  }
  return changed;
}
