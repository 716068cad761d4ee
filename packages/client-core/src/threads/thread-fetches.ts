import { HttpError } from '@vorn/gateway-api/http-error';
import { parseThreadStatus, VThreadSchema } from '@vorn/gateway-api/thread';
import { parseServerPendingPrompt } from '@vorn/gateway-api/thread-event-prompts';
import { threads as threadsApi } from '@vorn/gateway-api/threads';
import { workspaces } from '@vorn/gateway-api/workspaces';
import { z } from '@vorn/gateway-api/z';
import type { StoreContext } from '../store/store-context';
import { shareNextRun } from '../store/take-turns';
import type { VornState } from '../store/vorn-store';
import { findInList } from './find-in-list';
import { withFetchedThreads } from './thread-records';
import { findThreadById } from './thread-selectors';
import type { ThreadsPart, ThreadsRuntime } from './threads-runtime';
import type { ThreadFetches } from './threads-slice';

/** The members of a thread's record that a change of its status needs. */
const SalvagedThreadSchema = z.object({ status: z.unknown().optional(), updated_at: z.string() });

export const createThreadFetches: ThreadsPart<ThreadFetches> = (context, runtime) => (set, get) => {
  const { ports, events, clock } = context;
  const { fetchRecord, resolveThreads, resolveOmittedThreads } = createThreadLookup(context, runtime, get);

  return {
    threadsSynced: false,
    childThreadsSynced: new Set(),

    fetchThreads: shareNextRun(clock, async () => {
      try {
        const { items, dropped } = await threadsApi.listAll(ports.http);
        if (dropped > 0) events.emit('rowsDropped', { kind: 'thread', count: dropped });
        set((state) => ({ ...withFetchedThreads(state, runtime, items), threadsSynced: true }));
        return await resolveOmittedThreads(new Set(items.map(({ id }) => id)), { archived: false });
      } catch (error) {
        ports.onHttpError('fetchThreads', error);
        return false;
      }
    }),

    async fetchThread(threadId) {
      try {
        const { unreadable, pendingPrompts } = await fetchRecord(threadId, 'fetchThread');
        const salvaged = SalvagedThreadSchema.safeParse(unreadable).data;
        if (salvaged) {
          get().applyThreadTransition(threadId, parseThreadStatus(salvaged.status), null, salvaged.updated_at);
        }
        const prompt = pendingPrompts.length > 0 ? parseServerPendingPrompt(pendingPrompts[0]) : null;
        if (prompt) get().surfacePendingPrompt(threadId, prompt);
      } catch (error) {
        ports.onHttpError('fetchThread', error);
      }
    },

    async fetchWorkspaceMates(threadIds) {
      if (!get().archivedHasMore) return;
      const fetchMates = async (workspaceId: string) => {
        const { thread_ids } = await workspaces.get(ports.http, workspaceId);
        await resolveThreads(thread_ids.filter((id) => !findThreadById(get(), id)));
      };
      const workspaceIds = new Set(threadIds.flatMap((id) => findThreadById(get(), id)?.workspaceId ?? []));
      try {
        await Promise.all([...workspaceIds].map(fetchMates));
      } catch (error) {
        ports.onHttpError('fetchWorkspaceMates', error);
      }
    },

    fetchChildThreads(parentThreadId) {
      const refresh = async () => {
        const { items } = await threadsApi.listChildren(ports.http, parentThreadId);
        for (const child of items) get().upsertThread(child);
        const { childThreadsSynced } = get();
        if (childThreadsSynced.has(parentThreadId)) return;
        set({ childThreadsSynced: new Set(childThreadsSynced).add(parentThreadId) });
      };
      return runtime.childSeedGates.run(parentThreadId, refresh, { trigger: 'ambient' });
    },
  };
};

const RESOLVE_BATCH = 6;

interface FetchedRecord {
  /** The record as it was received if it can't be parsed, or else null. */
  unreadable: unknown;
  pendingPrompts: unknown[];
}

/** Asks the service for single threads. */
export function createThreadLookup({ ports }: StoreContext, runtime: ThreadsRuntime, get: () => VornState) {
  const stored = (threadId: string) => findInList(get().threads, threadId);

  /** Takes in the thread's record, if it can be read. */
  const fetchRecord = async (threadId: string, action: string): Promise<FetchedRecord> => {
    const before = stored(threadId);
    const { task, pendingPrompts } = await threadsApi.get(ports.http, threadId);
    const now = stored(threadId);
    // The thread was archived or restored during the request, so the record may be outdated.
    if (before && now && before.archived !== now.archived) return fetchRecord(threadId, action);
    const parsed = VThreadSchema.safeParse(task);
    if (parsed.success) get().upsertThread(parsed.data);
    else console.warn(`[threads] ${action}: malformed thread row`, parsed.error.issues);
    return { unreadable: parsed.success ? null : task, pendingPrompts };
  };

  /** Fetches a thread that a list lacks. Returns whether the service could say what has become of it. */
  const resolveThread = async (threadId: string) => {
    try {
      await fetchRecord(threadId, 'resolveOmittedThreads');
    } catch (error) {
      if (!(error instanceof HttpError && error.status === 404)) {
        ports.onHttpError('resolveOmittedThreads', error);
        return false;
      }
      get().discardThread(threadId);
    }
    return true;
  };

  /** Fetches these threads, some at a time. Returns whether it is now known what became of all of them. */
  const resolveThreads = async (threadIds: readonly string[]) => {
    const isResolved: boolean[] = [];
    for (let start = 0; start < threadIds.length && !runtime.isOver; start += RESOLVE_BATCH) {
      isResolved.push(...(await Promise.all(threadIds.slice(start, start + RESOLVE_BATCH).map(resolveThread))));
    }
    return isResolved.every(Boolean);
  };

  return {
    fetchRecord,
    resolveThreads,

    /**
     * Fetches each stored thread that is missing in the service's list of live or of archived ones. Returns whether it
     * is now known what became of all of them.
     */
    resolveOmittedThreads(listed: ReadonlySet<string>, { archived }: { archived: boolean }) {
      const omitted = get().threads.filter(
        (thread) => thread.archived === archived && thread.kind === 'interactive' && !listed.has(thread.id),
      );
      return resolveThreads(omitted.map(({ id }) => id));
    },
  };
}
