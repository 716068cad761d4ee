import type { AppSlice } from '../app-state';

interface ChangeOptions {
  /** Raises no notice. */
  silent?: boolean;
}

/** The session's actions on threads, with what the window adds: tabs, undo, and the composer's contents. */
export interface ThreadsSlice {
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

  /** Starts a thread with the slot's attachments and model. False: it failed, and text and all are back in the slot. */
  createThread(
    prompt: string,
    composerSlotKey: string,
    workspaceId?: string,
    context?: { threadIds?: readonly string[]; todoIds?: readonly string[] },
  ): Promise<boolean>;
  /** False: the message was not sent, and text and attachments are back in the slot. */
  continueThread(
    threadId: string,
    prompt: string,
    composerSlotKey: string,
    clientEventId?: string,
    queued?: boolean,
  ): Promise<boolean>;
}

export const threadsSessionDefaults = () => ({
  currentThreadId: null,
  stepTokensByThread: {},
  checkedThreadIds: new Set<string>(),
});

const later = () => {
  throw new Error('not there yet');
};

export const createThreadsSlice: AppSlice<ThreadsSlice> = () => ({
  ...threadsSessionDefaults(),
  toggleCheckedThread: later,
  setThreadsChecked: later,
  clearCheckedThreads: later,
  setThreadTokens: later,
  clearThreadTokens: later,
  changeThreadProject: later,
  bulkChangeThreadProject: later,
  moveWorkspaceToProject: later,
  archiveThread: later,
  bulkArchiveThreads: later,
  restoreThread: later,
  bulkRestoreThreads: later,
  bulkDeleteThreads: later,
  createThread: later,
  continueThread: later,
});
