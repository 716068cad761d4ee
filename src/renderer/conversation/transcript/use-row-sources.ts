import type { ChatMessage } from '@vorn/client-core/feed/chat-message';
import { selectThreadMessages } from '@vorn/client-core/feed/messages-slice';
import type { VornState } from '@vorn/client-core/store/vorn-store';
import { rowSourceIds } from '@vorn/client-core/transcript/row-keys';
import { useMemo } from 'react';
import { shallow } from 'zustand/shallow';
import { useVornStore } from '../../store/session/session-scope';
import type { Row } from './turns';

type Sources = readonly ChatMessage[];

/** The messages that each of the rows shows, with one subscription for all: each is asked at every change of the store. */
export function useRowSources(threadId: string, rows: readonly Row[]): readonly Sources[] {
  return useVornStore(useMemo(() => selectSources(threadId, rows), [threadId, rows]));
}

/** Makes a selector that returns the same lists until one of their messages changes. */
function selectSources(threadId: string, rows: readonly Row[]) {
  const ids = rows.map(({ key }) => rowSourceIds(key));
  let latestMessages: ReturnType<typeof selectThreadMessages>;
  let latest: readonly Sources[] = ids.map(() => []);
  return (state: VornState) => {
    const messages = selectThreadMessages(state, threadId);
    if (messages === latestMessages) return latest;
    latestMessages = messages;
    const next = ids.map((own, index) => {
      const sources = own.flatMap((id) => messages?.get(id) ?? []);
      const before = latest[index];
      return before && shallow(before, sources) ? before : sources;
    });
    if (!shallow(latest, next)) latest = next;
    return latest;
  };
}
