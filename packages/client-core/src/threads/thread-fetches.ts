import { HttpError } from '@vorn/gateway-api/http-error';
import { ThreadStatusSchema, VThreadSchema } from '@vorn/gateway-api/thread';
import { parseServerPendingPrompt } from '@vorn/gateway-api/thread-event-prompts';
import { threads as threadsApi } from '@vorn/gateway-api/threads';
import { z } from '@vorn/gateway-api/z';
import { shareNextRun } from '../store/turns';
import { withFetchedThreads, withoutThreads } from './thread-updates';
import type { ThreadsPart } from './threads-runtime';
import type { ThreadFetches } from './threads-slice';

const OMITTED_RESOLVE_BATCH = 6;

/** As much of a thread's record as a transition needs. */
const SalvagedThreadSchema = z.object({ status: ThreadStatusSchema, updated_at: z.string() });

export const createThreadFetches: ThreadsPart<ThreadFetches> =
  ({ ports, events, clock }, runtime) =>
  (set, get) => {
    /** Answers the live threads that the service's list lacks, or null when there is no list. */
    const fetchList = async (): Promise<string[] | null> => {
      try {
        const { items, dropped } = await threadsApi.listAll(ports.http);
        if (dropped > 0) events.emit('rowsDropped', { kind: 'thread', count: dropped });
        // The list may have moved on between two pages, which then share a thread.
        const fetchedById = new Map(items.map((thread) => [thread.id, thread]));
        set((state) => ({ ...withFetchedThreads(state, runtime, fetchedById), threadsSynced: true }));
        return get()
          .threads.filter(({ id, archived, kind }) => !archived && kind === 'interactive' && !fetchedById.has(id))
          .map(({ id }) => id);
      } catch (error) {
        ports.onHttpError('fetchThreads', error);
        return null;
      }
    };

    /** Takes in the thread's own record, if it can be read. */
    const fetchRecord = async (threadId: string, action: string) => {
      const { task, pendingPrompts } = await threadsApi.get(ports.http, threadId);
      const parsed = VThreadSchema.safeParse(task);
      if (parsed.success) get().upsertThread(parsed.data);
      else console.warn(`[threads] ${action}: malformed thread row`, parsed.error.issues);
      return { unreadable: parsed.success ? null : task, pendingPrompts };
    };

    const resolveOmittedThread = async (threadId: string) => {
      try {
        await fetchRecord(threadId, 'resolveOmittedThreads');
      } catch (error) {
        if (error instanceof HttpError && error.status === 404) set(withoutThreads(get(), runtime, [threadId]));
        else ports.onHttpError('resolveOmittedThreads', error);
      }
    };

    const resolveOmittedThreads = async (threadIds: readonly string[]) => {
      for (let start = 0; start < threadIds.length && !runtime.isOver; start += OMITTED_RESOLVE_BATCH) {
        await Promise.all(threadIds.slice(start, start + OMITTED_RESOLVE_BATCH).map(resolveOmittedThread));
      }
    };

    return {
      threadsSynced: false,

      fetchThreads: shareNextRun(clock, async () => {
        const omitted = await fetchList();
        await resolveOmittedThreads(omitted ?? []);
        return omitted !== null;
      }),

      async fetchThread(threadId) {
        try {
          const { unreadable, pendingPrompts } = await fetchRecord(threadId, 'fetchThread');
          const salvaged = SalvagedThreadSchema.safeParse(unreadable).data;
          if (salvaged) {
            get().applyThreadTransition(threadId, salvaged.status, null, salvaged.updated_at);
          }
          const prompt = pendingPrompts.length > 0 ? parseServerPendingPrompt(pendingPrompts[0]) : null;
          if (prompt) get().surfacePendingPrompt(threadId, prompt);
        } catch (error) {
          ports.onHttpError('fetchThread', error);
        }
      },

      fetchChildThreads(parentThreadId) {
        const refresh = async () => {
          const { items } = await threadsApi.listChildren(ports.http, parentThreadId);
          for (const child of items) get().upsertThread(child);
        };
        return runtime.childSeedGates.run(parentThreadId, refresh, { trigger: 'ambient' });
      },

      async cancelThread(threadId) {
        try {
          await threadsApi.cancel(ports.http, threadId);
        } catch (error) {
          events.emit('opFailed', { op: 'cancelThread', message: 'Failed to cancel thread', error });
        }
      },
    };
  };
