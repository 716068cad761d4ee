import type { ChatMessage, MessageMap } from '@vorn/client-core/feed/chat-message';
import { areRowsAlike } from '@vorn/client-core/feed/message-rows';
import { selectThreadMessages } from '@vorn/client-core/feed/messages-slice';
import { areSame } from '@vorn/client-core/store/are-same';
import { rowSourceIds } from '@vorn/client-core/transcript/row-keys';
import { useLayoutEffect, useMemo, useState, useSyncExternalStore } from 'react';
import { useSessionStore } from '../../store/session/session-scope';
import type { Row } from './turns';

type Sources = readonly ChatMessage[];

/** What to call when a message has changed, by its id. */
export type MessageListeners = Map<string, Set<() => void>>;

/**
 * Lets the rows of a transcript follow their messages with one subscription for all, since each subscription is called at
 * every change of the store.
 */
export function useMessageListeners(threadId: string): MessageListeners {
  const session = useSessionStore();
  const [listeners] = useState<MessageListeners>(() => new Map());
  useLayoutEffect(() => {
    return session.subscribe((state, stateBefore) => {
      const [before, after] = [stateBefore, state].map((one) => selectThreadMessages(one, threadId));
      if (before === after) return;
      const changed: string[] = [];
      const haveStayed = areRowsAlike(before, after, (earlier, { id }) => {
        changed.push(id);
        return earlier.id === id;
      });
      for (const id of haveStayed ? changed : listeners.keys()) {
        for (const listener of listeners.get(id) ?? []) listener();
      }
    });
  }, [session, threadId, listeners]);
  return listeners;
}

/** Returns the messages of each row. */
export function useRowSources(threadId: string, rows: readonly Row[], listeners: MessageListeners): readonly Sources[] {
  const session = useSessionStore();
  const { subscribe, select } = useMemo(() => {
    const ids = rows.map(({ key }) => rowSourceIds(key));
    return { subscribe: listenTo(ids.flat(), listeners), select: createSourcesSelector(ids) };
  }, [rows, listeners]);
  return useSyncExternalStore(subscribe, () => select(selectThreadMessages(session.getState(), threadId)));
}

const listenTo = (ids: readonly string[], listeners: MessageListeners) => (listener: () => void) => {
  for (const id of ids) listeners.set(id, (listeners.get(id) ?? new Set()).add(listener));
  return () => {
    for (const id of ids) listeners.get(id)?.delete(listener);
  };
};

/** Makes a selector that returns the same lists until one of their messages changes. */
function createSourcesSelector(ids: readonly (readonly string[])[]) {
  let latestMessages: MessageMap | undefined;
  let latest: readonly Sources[] = ids.map(() => []);
  return (messages: MessageMap | undefined) => {
    if (messages === latestMessages) return latest;
    latestMessages = messages;
    const next = ids.map((own, index) => {
      const sources = own.flatMap((id) => messages?.get(id) ?? []);
      const before = latest[index] ?? [];
      return areSame(before, sources) ? before : sources;
    });
    if (!areSame(latest, next)) latest = next;
    return latest;
  };
}
