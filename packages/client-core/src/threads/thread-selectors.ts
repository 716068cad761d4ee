/*
 * Derives what screens show from the stored threads and the changes still pending.
 * `selectThreadRows` lays the pending changes over the stored list, and the list selectors filter
 * and sort the result in steps. Each cached step returns the same array for the same input array,
 * so one step's result can serve as the cache key of the next. That works only while lists in the
 * state are replaced and never changed in place.
 */
import type { ReasoningPin, VThread } from '@vorn/gateway-api/thread';
import { overlay } from '../store/overlay';
import type { VornState } from '../store/vorn-store';
import { findInList } from './find-in-list';
import { applyThreadSendPatch } from './pending-sends';
import { threadDisplayTitle } from './thread-title';
import { workspaceKeyOf } from './workspace-groups';

// Threads as the user sees them: the service's records, with the changes that it has yet to confirm.

type Threads = readonly VThread[];
type Pending = Pick<VornState, 'pendingThreadRenames' | 'pendingThreadSends' | 'pendingWorkspaceMoves'>;

/**
 * One shared object, so that repeated reads of a thread without pins compare as equal. Frozen
 * because all readers get the same one.
 */
export const EMPTY_REASONING_BY_MODEL: Readonly<Record<string, ReasoningPin>> = Object.freeze({});

/**
 * Returning the thread itself when the title already fits keeps its identity, and with it whatever
 * compares rows by reference.
 */
const renameOverlay = overlay((thread: VThread, { title }: Pick<VThread, 'title'>) =>
  thread.title === title ? thread : { ...thread, title },
);
const sendOverlay = overlay(applyThreadSendPatch);
const workspaceMoveOverlay = overlay((thread: VThread, { projectId }: Pick<VThread, 'projectId'>) =>
  thread.projectId === projectId ? thread : { ...thread, projectId },
);

export function composeThreadRow(state: VornState, thread: VThread): VThread {
  // Renames and sends are looked up by thread id, moves by workspace, so one move changes the rows
  // of all its threads. The key can come from the stored thread, as a rename or send is not what
  // decides its workspace.
  const renamed = renameOverlay(thread, state.pendingThreadRenames, thread.id);
  const sent = sendOverlay(renamed, state.pendingThreadSends, thread.id);
  return workspaceMoveOverlay(sent, state.pendingWorkspaceMoves, workspaceKeyOf(thread));
}

/**
 * Holds one composed list per stored list, with the pending lists it was made from. An entry goes
 * when its stored list is no longer in use.
 */
const composedLists = new WeakMap<Threads, Pending & { rows: Threads }>();

/** Returns the stored list itself while no changes are pending. */
export function selectThreadRows(state: VornState): Threads {
  const { threads, pendingThreadRenames, pendingThreadSends, pendingWorkspaceMoves } = state;
  if (pendingThreadRenames.length + pendingThreadSends.length + pendingWorkspaceMoves.length === 0) return threads;
  const known = composedLists.get(threads);
  // Compared by reference: a pending list that was changed in place would leave old rows here.
  if (
    known?.pendingThreadRenames === pendingThreadRenames &&
    known.pendingThreadSends === pendingThreadSends &&
    known.pendingWorkspaceMoves === pendingWorkspaceMoves
  ) {
    return known.rows;
  }
  const rows = threads.map((thread) => composeThreadRow(state, thread));
  composedLists.set(threads, { pendingThreadRenames, pendingThreadSends, pendingWorkspaceMoves, rows });
  return rows;
}

/** Selectors run far more often than threads change, so their results are cached for each list. */
function oncePerList<Result, Key = void>(make: (rows: Threads, key: Key) => Result) {
  // Keys are compared as a `Map` does it: strings by value, but a set by identity.
  // `leavingThreadIds` therefore has to be a new set whenever its contents change.
  const resultsByList = new WeakMap<Threads, Map<Key, Result>>();
  return (rows: Threads, key: Key): Result => {
    const results = resultsByList.get(rows) ?? new Map<Key, Result>();
    resultsByList.set(rows, results);
    if (!results.has(key)) results.set(key, make(rows, key));
    return results.get(key) as Result;
  };
}

/**
 * Composes just the one row, so a lookup does not build the whole list.
 */
export function findThreadById(state: VornState, threadId: string): VThread | undefined {
  const thread = findInList(state.threads, threadId);
  return thread && composeThreadRow(state, thread);
}

export function selectThreadTitle(state: VornState, threadId: string): string {
  return threadDisplayTitle(findThreadById(state, threadId));
}

/**
 * Subagents are reached through their parent or workspace instead of the lists. Threads that are
 * leaving are hidden while their records are still stored.
 */
const listedThreads = oncePerList((rows, leavingIds: ReadonlySet<string>) =>
  rows.filter((row) => row.kind !== 'subagent' && !leavingIds.has(row.id)),
);
const liveThreads = oncePerList((rows) => rows.filter((row) => !row.archived));
const archivedThreads = oncePerList((rows) => rows.filter((row) => row.archived));
const childThreads = oncePerList((rows, parentId: string) => rows.filter((row) => row.parentThreadId === parentId));
const projectThreads = oncePerList((rows, projectId: string) => rows.filter((row) => row.projectId === projectId));
const byRecency = oncePerList(sortByRecency);
/**
 * Unlike `listedThreads`, this keeps subagents and threads that are leaving.
 */
const workspaceMembers = oncePerList((rows, key: string) =>
  sortByRecency(rows.filter((row) => !row.archived && workspaceKeyOf(row) === key)),
);
/**
 * Keyed by the member list, so the set stays the same object as long as that list does.
 */
const idsOf = oncePerList((rows): ReadonlySet<string> => new Set(rows.map(({ id }) => id)));

export function selectLiveThreads(state: VornState): Threads {
  return liveThreads(listedThreads(selectThreadRows(state), state.leavingThreadIds));
}

export function selectLiveThreadsByRecency(state: VornState): Threads {
  return byRecency(selectLiveThreads(state));
}

/** Returns the project's live threads, the latest first. */
export function selectLiveThreadsOfProject(state: VornState, projectId: string): Threads {
  // Filtering keeps the order, so the list is sorted once and shared by all projects.
  return projectThreads(selectLiveThreadsByRecency(state), projectId);
}

export function selectArchivedThreads(state: VornState): Threads {
  return archivedThreads(listedThreads(selectThreadRows(state), state.leavingThreadIds));
}

/** Returns the threads that are deleted with these: all of their workspaces. Subagents are deleted too, but not listed. */
export function selectThreadsDeletedWith(state: VornState, threadIds: readonly string[]): Threads {
  // An id that is not loaded stands for itself. The result is a new array on each call, and
  // includes archived threads.
  const workspaceKeys = new Set(threadIds.map((id) => workspaceKeyForThread(state, id)));
  return selectThreadRows(state).filter((row) => row.kind !== 'subagent' && workspaceKeys.has(workspaceKeyOf(row)));
}

/** The subagents of a thread, archived or not. */
export function selectChildThreads(state: VornState, parentThreadId: string): Threads {
  return childThreads(selectThreadRows(state), parentThreadId);
}

/** Returns the id of the thread's workspace, or the thread's own id while it has no workspace or is not loaded. */
export function workspaceKeyForThread(state: VornState, threadId: string): string {
  // Reads the stored records, since no pending change touches `workspaceId`.
  return findInList(state.threads, threadId)?.workspaceId ?? threadId;
}

/** The live threads of the thread's workspace, itself included, the latest first. */
export function selectWorkspaceMemberThreads(state: VornState, threadId: string): Threads {
  return workspaceMembers(selectThreadRows(state), workspaceKeyForThread(state, threadId));
}

export function selectWorkspaceMemberIds(state: VornState, threadId: string): ReadonlySet<string> {
  return idsOf(selectWorkspaceMemberThreads(state, threadId));
}

export function selectWorkspaceProjectId(state: VornState, workspaceId: string): string | null {
  const move = state.pendingWorkspaceMoves.find(({ key }) => key === workspaceId);
  // Tests for the move itself and not for its project: a pending move to null means no project,
  // and must not fall back to the project that the workspace record still has.
  return move ? move.patch.projectId : (state.workspacesById.get(workspaceId)?.projectId ?? null);
}

/** Returns null when the service chooses the model. */
export function selectThreadModelId(state: VornState, threadId: string | null | undefined): string | null {
  const thread = threadId ? findThreadById(state, threadId) : undefined;
  return thread && !thread.modelAuto ? thread.modelId : null;
}

export function selectThreadReasoningByModel(state: VornState, threadId: string | null | undefined) {
  const thread = threadId ? findThreadById(state, threadId) : undefined;
  return thread?.reasoningByModel ?? EMPTY_REASONING_BY_MODEL;
}

/** The latest first. */
export function sortByRecency(rows: Threads): VThread[] {
  // Compares the times as text, which needs them all in one format. `toSorted` copies, so a list
  // from the store stays untouched, and threads with equal times keep their order.
  return rows.toSorted(({ lastInteractionAt: a }, { lastInteractionAt: b }) => (a < b ? 1 : a > b ? -1 : 0));
}
