import type { AppSlice } from '../app-state';
import { toggleSetMember, withoutKey } from '../collections';
import { createComposerSends } from '../composer/composer-sends';
import type { SentMessage } from '../composer/failed-sends';
import { createThreadChanges } from './thread-changes';

interface ChangeOptions {
  /** Raises no notice. */
  silent?: boolean;
}

/** The session's changes of threads, with what the window adds: its tabs follow, and a notice offers to undo them. */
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

/** Brings what the user wrote to the session's store. What comes from a composer has left it before. */
export interface ComposerSends {
  /**
   * Starts a thread. Returns false when that failed: text, attachments and model are back in the composer then. A mere
   * text doesn't come from there, and doesn't go there either.
   */
  createThread(
    message: SentMessage | string,
    composerSlotKey: string,
    workspaceId?: string,
    context?: {
      threadIds?: readonly string[];
      todoIds?: readonly string[];
      /** The user has gone on, and stays where they are. */
      isInBackground?: boolean;
    },
  ): Promise<boolean>;
  /** Returns false when the message was not sent: text, attachments and model are back in the composer then. */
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
  /** Tokens of the step that the agent is at. */
  stepTokensByThread: Readonly<Record<string, number>>;
  /** Marked for an action on all of them. */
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
