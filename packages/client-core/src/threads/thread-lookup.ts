import { HttpError } from '@vorn/gateway-api/http-error';
import { VThreadSchema } from '@vorn/gateway-api/thread';
import { threads as threadsApi } from '@vorn/gateway-api/threads';
import type { StoreContext } from '../store/store-context';
import type { VornState } from '../store/vorn-store';
import { findInList } from './thread-list';
import type { ThreadsRuntime } from './threads-runtime';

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
