import { HttpError, isTransientHttpError } from '@vorn/gateway-api/http-error';
import { notifications } from '@vorn/gateway-api/notifications';
import type { Slice, VornState } from '../store/vorn-store';
import { findThreadById } from '../threads/thread-selectors';
import type { DisconnectKind } from '../transport/ws-transport';
import { createAccountNews, isAccountNotification } from './account-notices';
import { dispatchSignal, type SignalHandlers } from './dispatch-signal';
import { finishedThreadToastTitle } from './finished-thread';
import {
  type DurableNotification,
  NotificationListResponseSchema,
  type NotificationThreadTransitioned,
} from './notification-frames';
import { NotificationSession } from './notification-session';
import type { NotificationHandlers, NotificationPort } from './notification-socket';
import { PersistedSeqCursor } from './persisted-seq-cursor';
import { ReconcileCoalescer } from './reconcile-coalescer';
import { clearUnackedSeq, recordUnackedSeq, transitionAckDecision, type UnreadThreads } from './unread-threads';

export interface NotificationsSlice {
  notificationConnected: boolean;
  /** Grows whenever pushes may have been missed: at every connection, and when frames were lost. */
  pushEpoch: number;
  /** What the user is told about the connection; null while there is nothing to say. */
  statusMessage: string | null;
  unackedSeqByThread: UnreadThreads;

  connectNotifications(): void;
  disconnectNotifications(): void;
  /** Call this after the token has changed: a refused socket connects again. */
  rearmNotifications(): void;
  /** Call this when the user has read the thread. */
  acknowledgeThreadNotifications(threadId: string): Promise<void>;
  markThreadUnread(threadId: string): void;
  /** Forgets how far every user's log was read. */
  resetNotificationsRuntime(): void;
}

/** Codes with which the gateway closes the socket. */
const STALE_TOKEN = 4001;
const NOT_ALLOWED = 4003;
const TOO_MANY_SOCKETS = 4429;

export const createNotificationsSlice: Slice<NotificationsSlice> = (context) => (set, get) => {
  const { ports, events, modules, clock } = context;
  const port = modules.notifications ? ports.notifications : undefined;
  const cursors = port && new PersistedSeqCursor(port.cursorStorage);
  const accountNews = createAccountNews(context, get);
  const reconciles = new ReconcileCoalescer(() => void get().reconcile(), clock);
  /** The session of the user whom the connected frame named. */
  let session: NotificationSession | null = null;
  /** By thread: the notification up to which it was read, while the gateway has yet to accept that. */
  const unsentReads = new Map<string, number>();

  const setUnread = (change: (threads: UnreadThreads) => UnreadThreads) => {
    const unackedSeqByThread = change(get().unackedSeqByThread);
    if (unackedSeqByThread !== get().unackedSeqByThread) set({ unackedSeqByThread });
  };

  /** Returns whether the gateway has accepted it. */
  const acknowledge = async (threadId: string, upToSeq: number) => {
    const isRead = (get().unackedSeqByThread.get(threadId) ?? upToSeq) <= upToSeq;
    if (isRead) setUnread((threads) => clearUnackedSeq(threads, threadId));
    unsentReads.set(threadId, upToSeq);
    try {
      await notifications.batchAcknowledge(ports.http, upToSeq, threadId);
      if (unsentReads.get(threadId) === upToSeq) unsentReads.delete(threadId);
      return true;
    } catch (error) {
      if (error instanceof HttpError && !isTransientHttpError(error)) unsentReads.delete(threadId);
      ports.onHttpError('acknowledgeThreadNotifications', error);
      return false;
    }
  };

  const decideOn = ({ acknowledged_at, payload }: NotificationThreadTransitioned, source: 'live' | 'backfill') =>
    transitionAckDecision({
      source,
      acknowledgedAt: acknowledged_at,
      isCurrentThread: port?.getVisibleThreadId() === payload.task_id,
    });

  const announce = ({ payload }: NotificationThreadTransitioned) => {
    const { task_id: threadId, to_status: status, reason = null, title: threadTitle } = payload;
    const title = finishedThreadToastTitle(status, reason);
    const kind = findThreadById(get(), threadId)?.kind ?? 'interactive';
    if (!title || kind !== 'interactive') return;
    const severity = status === 'failed' ? 'error' : 'info';
    events.emit('threadFinished', { threadId, title, threadTitle: threadTitle ?? 'Untitled chat', severity });
  };

  const applyStatus = ({ payload, timestamp }: NotificationThreadTransitioned) =>
    get().applyThreadTransition(payload.task_id, payload.to_status, payload.reason ?? null, timestamp);

  const applyLiveTransition = (notification: NotificationThreadTransitioned) => {
    const { seq, payload } = notification;
    if (decideOn(notification, 'live') === 'ack') {
      void acknowledge(payload.task_id, seq);
    } else {
      setUnread((threads) => recordUnackedSeq(threads, payload.task_id, seq));
      announce(notification);
    }
    applyStatus(notification);
  };

  /** If this fails, a reconcile retries until it has the list. */
  const fetchAsks = async () => {
    if (!(await get().fetchAsks())) reconciles.trigger();
  };

  const applyLive = (notification: DurableNotification) => {
    switch (notification.type) {
      case 'notification.task_transitioned':
        return applyLiveTransition(notification);
      case 'notification.ask_received': {
        const { prompt_id, asker_label, summary } = notification.payload;
        void fetchAsks();
        return events.emit('askReceived', { promptId: prompt_id, askerLabel: asker_label, summary });
      }
      default:
        return accountNews.apply(notification);
    }
  };

  /** Questions and unknown threads need nothing here: every new connection also fetches their lists. */
  const applyMissed = (missed: DurableNotification[], appliedBefore: number) => {
    const transitions = missed.filter((notification) => notification.type === 'notification.task_transitioned');
    const unread = transitions.filter((notification) => decideOn(notification, 'backfill') === 'record');
    setUnread((threads) =>
      unread.reduce((all, { seq, payload }) => recordUnackedSeq(all, payload.task_id, seq), threads),
    );
    transitions.filter(({ payload }) => findThreadById(get(), payload.task_id)).forEach(applyStatus);
    accountNews.addMissed(missed.filter(isAccountNotification).filter(({ seq }) => seq > appliedBefore));
  };

  /**
   * Returns the oldest unread notification of the threads that a list marks as unread. Threads that the user has marked
   * by hand have no notification.
   */
  const oldestUnread = () => {
    const { unackedSeqByThread, threadsSynced } = get();
    const seqs = [...unackedSeqByThread].flatMap(([threadId, seq]) => {
      const thread = findThreadById(get(), threadId);
      const isListed = thread ? !thread.archived && thread.kind !== 'subagent' : !threadsSynced;
      return isListed && seq > 0 ? seq : [];
    });
    return seqs.length > 0 ? Math.min(...seqs) : null;
  };

  const endSession = () => {
    session?.close();
    session = null;
  };

  const sessionOf = (environment: string, userId: string, cursors: PersistedSeqCursor) => {
    if (session?.belongsTo(environment, userId)) return session;
    endSession();
    session = new NotificationSession({
      environment,
      userId,
      cursors,
      clock,
      async fetchPage(afterSeq, limit) {
        const page = await notifications.list(ports.http, { afterSeq, limit, order: 'asc' });
        return NotificationListResponseSchema.parse(page);
      },
      applyMissed,
      oldestUnread,
      onCaughtUp() {
        const threadId = port?.getVisibleThreadId();
        if (threadId) void get().acknowledgeThreadNotifications(threadId);
        void accountNews.catchUp();
      },
    });
    return session;
  };

  const handlersOf = ({ environment }: NotificationPort, cursors: PersistedSeqCursor): NotificationHandlers => ({
    onConnected({ user_id, head_seq, device_id }) {
      set(({ pushEpoch }) => ({ notificationConnected: true, statusMessage: null, pushEpoch: pushEpoch + 1 }));
      void sessionOf(environment(), user_id, cursors).catchUp(head_seq);
      if (device_id) get().adoptCurrentDevice(device_id);
      for (const [threadId, upToSeq] of [...unsentReads]) void acknowledge(threadId, upToSeq);
      get().resumeJobOutputs();
      void get().reconcile();
    },

    onDurable(notification) {
      if (!session || session.claim(notification)) applyLive(notification);
    },

    onSignal: (signal) => dispatchSignal(signal, signalHandlers),

    onChannelAnomaly(kind) {
      console.warn(`[notification] channel_seq ${kind} — reconciling snapshot caches`);
      set(({ pushEpoch }) => ({ pushEpoch: pushEpoch + 1 }));
      reconciles.trigger();
    },

    onDisconnect(code, kind) {
      set({ notificationConnected: false, statusMessage: statusAfter(code, kind) });
      if (code === STALE_TOKEN && kind === 'paused') events.emit('notificationAuthClosed', { kind: 'stale' });
      if (code === NOT_ALLOWED) events.emit('notificationAuthClosed', { kind: 'expired' });
    },
  });

  const signalHandlers: SignalHandlers = {
    deviceUpdated: (device) => get().upsertDevice(device),
    deviceRemoved: (deviceId) => get().dropDevice(deviceId),
    projectUpdated: (project) => get().applyProjectUpdated(project),
    workspaceUpdated: (workspace) => get().upsertWorkspace(workspace),
    threadUpdated(thread) {
      // A new thread may be the one that works on a question that another window has handed over.
      if (get().incomingAsks.length > 0 && !findThreadById(get(), thread.id)) void fetchAsks();
      get().upsertThread(thread);
    },
    jobUpdated: (job) => get().upsertJob(job),
    triggerUpdated: (trigger) => get().upsertTrigger(trigger),
    automationUpdated: (automation) => get().upsertAutomation(automation),
    automationRemoved: (automationId) => get().removeAutomation(automationId),
    profileUpdated: (profile) => get().applyProfileSignal(profile),
    acknowledged: () => {}, // the thread was shown as read before the gateway was told
    askResolved(promptId) {
      get().dismissAsk(promptId);
      // The question may be on the screen, or the user's answer may still be on its way.
      const shown = [...get().pendingPromptsByThread.values()].find((prompt) => prompt.promptId === promptId);
      get().resolvePendingPrompt(shown?.threadId ?? '', promptId);
    },
    sessionRevoked: () => events.emit('sessionRevoked', {}),
  };

  return {
    notificationConnected: false,
    pushEpoch: 0,
    statusMessage: null,
    unackedSeqByThread: new Map(),

    connectNotifications() {
      if (port && cursors) port.open(handlersOf(port, cursors));
    },

    disconnectNotifications() {
      if (!port) return;
      reconciles.dispose();
      endSession();
      port.close();
      set({ notificationConnected: false });
    },

    rearmNotifications() {
      port?.rearm();
    },

    async acknowledgeThreadNotifications(threadId) {
      events.emit('threadNotificationsRead', { threadId });
      const upToSeq = get().unackedSeqByThread.get(threadId);
      if (upToSeq === undefined || (await acknowledge(threadId, upToSeq))) return;
      setUnread((threads) => recordUnackedSeq(threads, threadId, upToSeq));
    },

    markThreadUnread(threadId) {
      unsentReads.delete(threadId);
      setUnread((threads) => recordUnackedSeq(threads, threadId, 0));
    },

    resetNotificationsRuntime() {
      endSession();
      unsentReads.clear();
      cursors?.clearAll();
    },
  };
};

/** What the user reads about a lost connection. */
function statusAfter(code: number | undefined, kind: DisconnectKind) {
  if (code === NOT_ALLOWED) return 'Session expired. Please log in again.';
  if (kind === 'terminal' || (kind === 'paused' && code !== STALE_TOKEN)) return 'Connection lost.';
  return code === TOO_MANY_SOCKETS ? 'Too many connections. Retrying...' : 'Reconnecting...';
}

export function selectThreadUnread(state: VornState, threadId: string) {
  return state.unackedSeqByThread.has(threadId);
}

/** Two equal tokens mean that every push between the two calls has arrived. Undefined while pushes may be missed. */
export function selectPushContinuityToken(state: VornState): number | undefined {
  return state.notificationConnected ? state.pushEpoch : undefined;
}
