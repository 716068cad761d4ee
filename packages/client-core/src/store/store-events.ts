import type { ThreadStatus } from '@vorn/gateway-api/thread';
import type { OpenTarget } from '@vorn/gateway-api/tool-result-metadata';
import { callListener } from './call-listener';

/** What the domain store tells its host. The store itself shows nothing. */
export interface VornStoreEvents {
  /** An action that the user started failed; `op` is its name and `message` is for the user. */
  opFailed: { op: string; message: string; error: unknown };
  /** Rows of a fetched list could not be read and were left out. */
  rowsDropped: { kind: 'thread' | 'archived thread' | 'project' | 'ask'; count: number };
  accountNoticed: {
    severity: 'info' | 'warning' | 'error';
    title: string;
    body?: string;
    /** Stays until the user closes it. */
    sticky?: boolean;
    /** A notice replaces the earlier one of the same key. */
    dedupeKey?: string;
    action?: 'viewPlan';
  };
  /** Output tokens of the running step; 0 when it ends. */
  tokenProgress: { threadId: string; tokens: number };
  sendFailed: { threadId: string; kind: 'create' | 'continue'; message: string; error: unknown };
  /** The notification socket was refused: with a token that may be replaced, or for good. */
  notificationAuthClosed: { kind: 'stale' | 'expired' };
  userSettingsSynced: { hasCompletedOnboarding: boolean };
  /** A tool's result asks to open something; `live` is false when it comes from the history. */
  toolArtifactSurfaced: { threadId: string; target: OpenTarget; live: boolean };
  threadTransitioned: { threadId: string; status: ThreadStatus };
  /** Threads were archived, but not by this window. */
  threadRemotelyArchived: { threadIds: string[] };
  threadNotificationsRead: { threadId: string };
  /** A thread that the user is not looking at has ended or needs them. `title` is the title of the notice. */
  threadFinished: { threadId: string; title: string; threadTitle: string; severity: 'info' | 'error' };
  threadDeleted: { threadIds: string[] };
  /** The thread is already shown here, though the gateway doesn't have it yet. */
  threadCreated: { threadId: string; clientEventId: string; workspaceId: string | null };
  sessionRevoked: Record<string, never>;
  queuedRowRemoved: { threadId: string; id: string; reason: 'removed' | 'promoted' };
  /** An answer could not be sent, and its prompt is shown again. */
  promptRestored: { threadId: string; askUserToolUseId: string | null };
  /** `askUser` is null when the prompt had no questions. */
  promptAnswered: { threadId: string; askUser: { toolUseId: string; answers: (string | null)[] } | null };
  /**
   * A prompt disappeared before the user had submitted what they wrote there, which is `text`. `asker` is the other
   * person whose agent asked, if any.
   */
  answerLeftOver: { threadId: string; text: string; asker?: string | undefined };
  /** A tool may have changed a working tree. */
  gitStateTouched: { threadId: string };
  deviceFsTouched: { threadId: string; deviceId: string | null; path: string };
  currentDeviceWorkdirChanged: { workdir: string };
  /** Another user's agent asked this user something. */
  askReceived: { promptId: string; askerLabel: string; summary: string };
}

type Listener<Name extends keyof VornStoreEvents> = (payload: VornStoreEvents[Name]) => void;

export class VornStoreEventBus {
  private readonly listeners = new Map<keyof VornStoreEvents, Set<(payload: never) => void>>();

  /** Returns a function that removes the listener. */
  on<Name extends keyof VornStoreEvents>(event: Name, listener: Listener<Name>): () => void {
    const listeners = this.listeners.get(event) ?? new Set();
    this.listeners.set(event, listeners.add(listener));
    return () => {
      listeners.delete(listener);
    };
  }

  /** Calls the current listeners in the order in which they were added. */
  emit<Name extends keyof VornStoreEvents>(event: Name, payload: VornStoreEvents[Name]) {
    for (const listener of [...(this.listeners.get(event) ?? [])]) callListener(listener as Listener<Name>, payload);
  }
}
