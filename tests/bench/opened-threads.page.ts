import { selectHasOlderMessages, selectThreadMessages } from '@vorn/client-core/feed/messages-slice';
import { selectRowKeys } from '@vorn/client-core/transcript/row-keys';
import { heapInUse } from './heap-in-use';
import { openThreadStore } from './thread-store';

const HISTORY_EVENTS = 2000;
const PAGE = 200;

/**
 * Returns how many bytes the page's heap holds after each of these numbers of threads was opened and read from end to
 * end.
 */
export default async function measure(counts: number[]): Promise<number[]> {
  const { state } = openThreadStore(HISTORY_EVENTS, PAGE);
  const policy = { tag: 'plain', breaksMerge: () => false };
  const sizes: number[] = [];
  for (let opened = 1; sizes.length < counts.length; opened++) {
    const threadId = `00000000-0000-4000-8000-${String(opened).padStart(12, '0')}`;
    await state().openThread(threadId);
    while (selectHasOlderMessages(state(), threadId)) await state().loadMoreMessages(threadId);
    selectRowKeys(selectThreadMessages(state(), threadId), policy);
    state().closeThread(threadId);
    if (opened === counts[sizes.length]) sizes.push(await heapInUse());
  }
  return sizes;
}
