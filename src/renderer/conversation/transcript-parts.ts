import type { ChatMessage } from '@vorn/client-core/feed/chat-message';
import { selectThreadMessages } from '@vorn/client-core/feed/messages-slice';
import type { VornState } from '@vorn/client-core/store/vorn-store';
import { type RowKey, rowSourceIds } from '@vorn/client-core/transcript/row-keys';
import { useMemo } from 'react';
import { useVornStore } from '../store/session/session-scope';

/**
 * For each new word, React and the browser go through all that stands beside the row that has grown, so rows stand in
 * parts. These begin at ids that end so, wherever they are: what comes in before or after a part leaves it as it is.
 * A part is a memoised component with `content-visibility: auto`, for which `shallow` compares the keys.
 */
export function inParts(keys: readonly RowKey[]): readonly RowKey[][] {
  const parts: RowKey[][] = [];
  for (const key of keys) {
    const part = parts.at(-1);
    if (part && !key.endsWith('1')) part.push(key);
    else parts.push([key]);
  }
  return parts;
}

/** The first message of each row, with one subscription for the whole part. */
export function useMessagesOf(threadId: string, keys: readonly RowKey[]): readonly (ChatMessage | undefined)[] {
  return useVornStore(useMemo(() => selectMessagesOf(threadId, keys), [threadId, keys]));
}

/** Makes a selector that returns the same list until one of the messages changes. */
function selectMessagesOf(threadId: string, keys: readonly RowKey[]) {
  const ids = keys.map((key) => rowSourceIds(key)[0] ?? '');
  let latest: readonly (ChatMessage | undefined)[] = [];
  return (state: VornState) => {
    const messages = selectThreadMessages(state, threadId);
    if (ids.some((id, index) => messages?.get(id) !== latest[index])) latest = ids.map((id) => messages?.get(id));
    return latest;
  };
}
