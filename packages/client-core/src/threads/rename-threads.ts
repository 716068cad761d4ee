import { threads as threadsApi } from '@vorn/gateway-api/threads';
import { type PendingEntry, settle } from '../store/overlay';
import { untilAnswered } from '../store/take-turns';
import type { ThreadsPart } from './threads-runtime';
import type { ThreadRenames } from './threads-slice';

export type PendingThreadRename = PendingEntry<{
  title: string;
  /** The request has been sent. Before that, the rename is queued. */
  isSent?: boolean;
}>;

export const createThreadRenames: ThreadsPart<ThreadRenames> =
  ({ ports, events, uuid, clock }) =>
  (set, get) => {
    /** The latest rename of each thread, while it is queued or being sent. */
    const lastRenames = new Map<string, Promise<boolean>>();

    const sendRename = async (id: string, threadId: string, title: string) => {
      // A newer title has replaced this one while it was queued.
      if (!get().pendingThreadRenames.some((rename) => rename.id === id)) return true;
      set(({ pendingThreadRenames }) => ({
        pendingThreadRenames: pendingThreadRenames.map((rename) =>
          rename.id === id ? { ...rename, patch: { title, isSent: true } } : rename,
        ),
      }));
      try {
        const thread = await threadsApi.patch(ports.http, threadId, { title });
        // Stored even while a newer title is queued and shows: if that one fails, this is the thread's title.
        if (thread) get().upsertThread(thread);
        return true;
      } catch (error) {
        events.emit('opFailed', { op: 'renameThread', message: 'Failed to rename thread', error });
        return false;
      } finally {
        set(({ pendingThreadRenames }) => ({ pendingThreadRenames: settle(pendingThreadRenames, id) }));
      }
    };

    return {
      pendingThreadRenames: [],

      async renameThread(threadId, title) {
        const id = uuid();
        set(({ pendingThreadRenames }) => ({
          pendingThreadRenames: [
            ...pendingThreadRenames.filter(({ key }) => key !== threadId),
            { id, key: threadId, patch: { title } },
          ],
        }));
        // One after another, so that the service ends with the newest.
        const earlier = lastRenames.get(threadId);
        const send = () => sendRename(id, threadId, title);
        const run = earlier === undefined ? send() : untilAnswered(earlier, clock).then(send);
        lastRenames.set(threadId, run);
        const isTaken = await run;
        if (lastRenames.get(threadId) === run) lastRenames.delete(threadId);
        return isTaken;
      },
    };
  };
