import type { AppSlice } from '../app-state';
import { toggleSetMember, withoutKey } from '../collections';
import { createComposerSends } from '../composer/composer-sends';
import type { SentMessage } from '../composer/failed-sends';
import { createThreadChanges } from './thread-changes';

interface ChangeOptions {
  /** Whether no notice is shown. */
  silent?: boolean;
}

/** Changes of threads. The window adds two things to the session's own actions: tabs follow, and a notice offers to undo. */
export interface ThreadChanges {
  /** Null takes the thread out of its project. */
  changeThreadProject(threadId: string, projectId: string | null): Promise<void>;
  bulkChangeThreadProject(
    threadIds: readonly string[],
    projectId: string | null,
    options?: ChangeOptions,
  ): Promise<void>;
  moveWorkspaceToProject(workspaceId: string, projectId: string | null): Promise<void>;
  archiveThread(threadId: string): Promise<void>;
  bulkArchiveThreads(threadIds: readonly string[], options?: ChangeOptions): Promise<void>;
  restoreThread(threadId: string): Promise<void>;
  bulkRestoreThreads(threadIds: readonly string[], options?: ChangeOptions): Promise<void>;
  bulkDeleteThreads(threadIds: readonly string[]): Promise<void>;
}

/** Sends what the user wrote through the session's store. A message from a composer has already left it. */
export interface ComposerSends {
  /**
   * Starts a thread. Returns false on failure: text, attachments and model are then back in the composer. A `message`
   * that is only a string doesn't come from the composer, and doesn't go back there.
   */
  createThread(
    message: SentMessage | string,
    composerSlotKey: string,
    workspaceId?: string,
    context?: {
      threadIds?: readonly string[];
      todoIds?: readonly string[];
      /** Whether the user stays where they are instead of following the new thread. */
      isInBackground?: boolean;
    },
  ): Promise<boolean>;
  /** Returns false when the message was not sent. Text, attachments and model are then back in the composer. */
  continueThread(
    threadId: string,
    message: SentMessage,
    composerSlotKey: string,
    options?: { clientEventId?: string; queued?: boolean },
  ): Promise<boolean>;
}

export interface ThreadsSlice extends ThreadChanges, ComposerSends {
  /** The thread of the selected tab. */
  currentThreadId: string | null;
  /** The tokens of the agent's current step. */
  stepTokensByThread: Readonly<Record<string, number>>;
  /** The threads that are ticked for an action on all of them. */
  checkedThreadIds: ReadonlySet<string>;

  toggleCheckedThread(threadId: string): void;
  setThreadsChecked(threadIds: readonly string[], checked: boolean): void;
  clearCheckedThreads(): void;
  setThreadTokens(threadId: string, tokens: number): void;
  clearThreadTokens(threadId: string): void;
}

export const threadsSessionDefaults = () => ({
  currentThreadId: null,
  stepTokensByThread: {},
  checkedThreadIds: new Set<string>(),
});

export const createThreadsSlice: AppSlice<ThreadsSlice> = (set, get) => ({
  ...threadsSessionDefaults(),
  ...createThreadChanges(set, get),
  ...createComposerSends(set, get),

  toggleCheckedThread: (threadId) =>
    set(({ checkedThreadIds }) => ({ checkedThreadIds: toggleSetMember(checkedThreadIds, threadId) })),
  setThreadsChecked: (threadIds, checked) =>
    set(({ checkedThreadIds }) => {
      const checkedIds = new Set(checkedThreadIds);
      for (const id of threadIds) checked ? checkedIds.add(id) : checkedIds.delete(id);
      return { checkedThreadIds: checkedIds };
    }),
  clearCheckedThreads: () => set({ checkedThreadIds: new Set() }),
  setThreadTokens: (threadId, tokens) =>
    set((state) => {
      const { stepTokensByThread } = state;
      if (stepTokensByThread[threadId] === tokens) return state;
      return { stepTokensByThread: { ...stepTokensByThread, [threadId]: tokens } };
    }),
  clearThreadTokens: (threadId) =>
    set((state) => {
      const { stepTokensByThread } = state;
      return threadId in stepTokensByThread ? { stepTokensByThread: withoutKey(stepTokensByThread, threadId) } : state;
    }),
});
