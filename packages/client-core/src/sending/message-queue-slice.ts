import { sleep } from '@vorn/gateway-api/clock';
import { statusOf } from '@vorn/gateway-api/http-error';
import type { QueuedMessageInfo } from '@vorn/gateway-api/queued-message';
import { type QueuedMessageUpdate, type ServerFile, threads } from '@vorn/gateway-api/threads';
import { selectThreadMessages, selectUnpromotedUserMessages } from '../feed/messages-slice';
import { areSame } from '../store/are-same';
import { overlay, type PendingEntry, settleWhere } from '../store/overlay';
import type { Slice, VornState } from '../store/vorn-store';
import { isInLog, isLogged } from './find-message';
import {
  applyTrayPatch,
  drainOrder,
  type NewQueuedMessage,
  optimisticQueuedRow,
  optimisticSteeredAt,
  placeQueuedRow,
  type QueueTray,
  reorderQueuedRows,
  type TrayPatch,
  upsertQueuedRow,
} from './queue-order';

/** Messages that wait until a thread's agent is done: the gateway's own queue, and what the user changes in it. */
export interface MessageQueueSlice {
  /** By thread, in the order in which the agent will take them. A thread is missing until its feed has told. */
  serverQueueByThread: ReadonlyMap<string, QueueTray>;
  /** Changes that the gateway has yet to confirm, by thread. */
  pendingTrayMutations: readonly PendingEntry<TrayPatch>[];

  /** Takes the whole queue, which the thread's feed sends on connecting. */
  bootstrapQueue(threadId: string, rows: QueueTray): void;
  ingestQueuedMessage(threadId: string, row: QueuedMessageInfo): void;
  ingestQueuedRemoval(threadId: string, rowId: string): void;
  /** Removes a message that is now in the thread's log. */
  pruneQueuedOnPromotion(threadId: string, rowId: string): void;
  insertOptimisticQueuedMessage(threadId: string, message: NewQueuedMessage): void;
  dropOptimisticQueuedMessage(threadId: string, rowId: string): void;
  /** Call this when the gateway has the message: from now on, the gateway says how long it stays in the queue. */
  confirmQueuedMessage(threadId: string, rowId: string): void;
  /** Puts messages that the thread didn't take before it ended back into the queue. */
  reclaimUnpromotedToTray(threadId: string): void;

  /** Hands the message to the agent's running turn. */
  steerQueuedMessage(threadId: string, rowId: string): Promise<void>;
  removeQueuedMessage(threadId: string, rowId: string): Promise<void>;
  /** Puts a message in the place of another. */
  reorderQueuedMessages(threadId: string, activeId: string, overId: string): Promise<void>;
  /**
   * Saves an edited message and unlocks it. Without `files`, it keeps its files. Returns false on failure: the message
   * is then unchanged, and may still be locked.
   */
  editQueuedMessage(threadId: string, rowId: string, text: string, files?: readonly ServerFile[]): Promise<boolean>;
  /** Keeps the message in the queue while it is edited. Returns false if it can't be edited, or has left the queue. */
  lockQueuedMessage(threadId: string, rowId: string): Promise<boolean>;
  /**
   * Resolves when the agent can take the message, or when it has left the queue. Failed requests are repeated, and only
   * the first failure is reported.
   */
  unlockQueuedMessage(threadId: string, rowId: string): Promise<void>;
}

const EMPTY_TRAY: QueueTray = [];
/** How long to wait for an event that happened just before the feed connected. */
const LOG_WAIT_MS = 2000;
const UNLOCK_PAUSE_MS = 10_000;

const serverRows = (state: VornState, threadId: string) => state.serverQueueByThread.get(threadId) ?? EMPTY_TRAY;

const trayOverlay = overlay(applyTrayPatch);
const traysWithoutSent = new WeakMap<QueueTray, QueueTray>();

/**
 * Returns the queued messages to show. A message that was sent while the agent turned out to be busy is queued as well,
 * but is shown in the transcript instead. Returns the same list until something in it changes.
 */
export function selectQueuedMessages(state: VornState, threadId: string): QueueTray {
  const tray = trayOverlay(serverRows(state, threadId), state.pendingTrayMutations, threadId);
  const sent = selectThreadMessages(state, threadId);
  if (!sent || !tray.some(({ id }) => sent.has(id))) return tray;
  const shown = tray.filter(({ id }) => !sent.has(id));
  const known = traysWithoutSent.get(tray);
  if (known && areSame(known, shown)) return known;
  traysWithoutSent.set(tray, shown);
  return shown;
}

const isInsertOf = (threadId: string, rowId: string) => (entry: PendingEntry<TrayPatch>) =>
  entry.key === threadId && entry.patch.kind === 'insert' && entry.patch.row.id === rowId;

export const createMessageQueueSlice: Slice<MessageQueueSlice> =
  ({ ports, events, uuid, clock }) =>
  (set, get) => {
    /** Messages being sent that weren't in the queue when a feed connected: not there yet, or gone again already. */
    const missedOnConnecting = new Set<string>();
    /** The latest request for each message, while it is under way. */
    const lastChanges = new Map<string, Promise<unknown>>();
    /** Messages that are to be unlocked, even if the gateway hasn't heard of it yet. */
    const unlocked = new Set<string>();

    const setServerRows = (threadId: string, rows: QueueTray) =>
      set(({ serverQueueByThread }) => ({ serverQueueByThread: new Map(serverQueueByThread).set(threadId, rows) }));

    function issue(threadId: string, patch: TrayPatch): string {
      const id = uuid();
      set((state) => ({
        pendingTrayMutations: [...state.pendingTrayMutations, { id, key: threadId, patch }],
      }));
      return id;
    }

    function settle(isSettled: (entry: PendingEntry<TrayPatch>) => boolean) {
      set((state) => ({
        pendingTrayMutations: settleWhere(state.pendingTrayMutations, isSettled),
      }));
    }

    /** Shows the change until the request for it has ended. */
    async function showDuring(threadId: string, patch: TrayPatch, request: () => Promise<unknown>) {
      const patchId = issue(threadId, patch);
      try {
        const done = request();
        ports.holdWindowFor?.(done);
        await done;
      } finally {
        settle(({ id }) => id === patchId);
      }
    }

    /** Tells the user of a failure. Returns whether `work` has succeeded. */
    async function attempt(
      op: keyof MessageQueueSlice,
      message: string,
      work: () => Promise<unknown>,
    ): Promise<boolean> {
      try {
        await work();
        return true;
      } catch (error) {
        events.emit('opFailed', { op, message, error });
        return false;
      }
    }

    function isQueued(threadId: string, rowId: string): boolean {
      const state = get();
      return (
        serverRows(state, threadId).some(({ id }) => id === rowId) ||
        state.pendingTrayMutations.some(isInsertOf(threadId, rowId))
      );
    }

    function dropRow(threadId: string, rowId: string, reason: 'removed' | 'promoted') {
      if (!isQueued(threadId, rowId)) return;
      events.emit('queuedRowRemoved', { threadId, id: rowId, reason });
      settle(isInsertOf(threadId, rowId));
      const rows = serverRows(get(), threadId);
      setServerRows(
        threadId,
        rows.filter(({ id }) => id !== rowId),
      );
    }

    /** Returns the changed row, or null if the feed has removed it meanwhile: the answer must not bring it back. */
    async function requestChange(
      threadId: string,
      rowId: string,
      change: QueuedMessageUpdate,
      options?: { idempotent: boolean },
    ): Promise<QueuedMessageInfo | null> {
      const request = () => threads.patchQueuedMessage(ports.http, threadId, rowId, change, options);
      // Waits for the request before, which it could overtake on its way: a lock that arrives after its unlocking would
      // stay.
      const answer = lastChanges.get(rowId)?.then(request, request) ?? request();
      lastChanges.set(rowId, answer);
      try {
        const row = await answer;
        return isQueued(threadId, rowId) ? row : null;
      } finally {
        if (lastChanges.get(rowId) === answer) lastChanges.delete(rowId);
      }
    }

    async function changeRow(...request: Parameters<typeof requestChange>) {
      const row = await requestChange(...request);
      if (row) get().ingestQueuedMessage(request[0], row);
      return row;
    }

    /** Returns whether the message is still in the queue. It is no failure if not: the user sees where it went. */
    async function setLock(threadId: string, rowId: string, lock: boolean): Promise<boolean> {
      try {
        await changeRow(threadId, rowId, { lock }, { idempotent: true });
        return true;
      } catch (error) {
        if (statusOf(error) !== 404) throw error;
        return false;
      }
    }

    return {
      serverQueueByThread: new Map(),
      pendingTrayMutations: [],

      bootstrapQueue(threadId, rows) {
        const earlier = serverRows(get(), threadId);
        setServerRows(threadId, drainOrder(rows.filter(({ id }) => !isInLog(get(), threadId, id))));
        settle((entry) => rows.some(({ id }) => isInsertOf(threadId, id)(entry)));
        for (const { key, patch } of get().pendingTrayMutations) {
          if (key === threadId && patch.kind === 'insert') missedOnConnecting.add(patch.row.id);
        }
        // Missing messages were taken by the agent, which the log then shows, or removed.
        const dropMissing = () => {
          if (get().isThreadFeedBehind(threadId)) return void clock.after(LOG_WAIT_MS, dropMissing);
          const waiting = new Set(serverRows(get(), threadId).map(({ id }) => id));
          for (const { id } of earlier) if (!waiting.has(id)) get().ingestQueuedRemoval(threadId, id);
        };
        clock.after(LOG_WAIT_MS, dropMissing);
      },

      ingestQueuedMessage(threadId, row) {
        const rows = serverRows(get(), threadId);
        const next = upsertQueuedRow(rows, row);
        if (next === rows || isInLog(get(), threadId, row.id)) return;
        setServerRows(threadId, next);
        settle(isInsertOf(threadId, row.id));
      },

      ingestQueuedRemoval(threadId, rowId) {
        dropRow(threadId, rowId, 'removed');
        get().dropOptimisticMessages(threadId, [rowId]);
      },

      pruneQueuedOnPromotion: (threadId, rowId) => dropRow(threadId, rowId, 'promoted'),

      insertOptimisticQueuedMessage(threadId, message) {
        const tray = selectQueuedMessages(get(), threadId);
        const isSent = selectThreadMessages(get(), threadId)?.has(message.id);
        if (isSent || tray.some(({ id }) => id === message.id)) return;
        issue(threadId, { kind: 'insert', row: optimisticQueuedRow(tray, message, clock.now()) });
      },

      dropOptimisticQueuedMessage: (threadId, rowId) => settle(isInsertOf(threadId, rowId)),

      confirmQueuedMessage(threadId, rowId) {
        const insert = get().pendingTrayMutations.find(isInsertOf(threadId, rowId));
        if (insert?.patch.kind === 'insert') {
          if (!missedOnConnecting.delete(rowId)) return get().ingestQueuedMessage(threadId, insert.patch.row);
          // If the message is still queued, the feed has said so or will do so soon.
          return void clock.after(LOG_WAIT_MS, () => {
            if (get().pendingTrayMutations.includes(insert)) get().ingestQueuedRemoval(threadId, rowId);
          });
        }
        // The message is shown as sent, but is queued if the agent is busy.
        const message = selectThreadMessages(get(), threadId)?.get(rowId);
        if (!message) return;
        const row = optimisticQueuedRow(serverRows(get(), threadId), { id: rowId, text: message.content }, clock.now());
        get().ingestQueuedMessage(threadId, row);
      },

      reclaimUnpromotedToTray(threadId) {
        const messages = selectUnpromotedUserMessages(get(), threadId);
        const ids = messages.map(({ id }) => id);
        get().dropOptimisticMessages(threadId, ids);
        for (const { id, content } of messages) {
          get().insertOptimisticQueuedMessage(threadId, { id, text: content });
        }
      },

      async steerQueuedMessage(threadId, rowId) {
        const tray = selectQueuedMessages(get(), threadId);
        if (!tray.some((row) => row.id === rowId && row.steered_at === null)) return;
        const steer: TrayPatch = { kind: 'steer', id: rowId, steeredAt: optimisticSteeredAt(tray, clock.now()) };
        await attempt('steerQueuedMessage', 'Failed to steer message', () =>
          showDuring(threadId, steer, () => changeRow(threadId, rowId, { steer: true })),
        );
      },

      async removeQueuedMessage(threadId, rowId) {
        if (!selectQueuedMessages(get(), threadId).some(({ id }) => id === rowId)) return;
        const knownSeq = get().headSeqOf(threadId);
        await attempt('removeQueuedMessage', 'Failed to remove message', () =>
          showDuring(threadId, { kind: 'remove', id: rowId }, async () => {
            try {
              await threads.deleteQueuedMessage(ports.http, threadId, rowId);
            } catch (error) {
              // 404: an earlier request has removed the message, and its answer was lost. Or the agent has taken the
              // message.
              if (statusOf(error) !== 404 || (await isLogged(ports.http, threadId, rowId, knownSeq))) throw error;
            }
            dropRow(threadId, rowId, 'removed');
          }),
        );
      },

      async reorderQueuedMessages(threadId, activeId, overId) {
        const reorder = reorderQueuedRows(selectQueuedMessages(get(), threadId), activeId, overId);
        if (!reorder) return;
        await attempt('reorderQueuedMessages', 'Failed to reorder message', () =>
          showDuring(threadId, reorder, async () => {
            const rows = serverRows(get(), threadId);
            const row = await requestChange(threadId, activeId, reorder.anchor);
            if (!row) return;
            // The others have moved, too. The feed reports each of them; moving them here is faster, unless the feed
            // has already begun.
            const isFirst = serverRows(get(), threadId) === rows;
            if (isFirst) setServerRows(threadId, placeQueuedRow(rows, activeId, reorder.anchor));
            get().ingestQueuedMessage(threadId, row);
          }),
        );
      },

      editQueuedMessage: (threadId, rowId, text, files) =>
        attempt('editQueuedMessage', 'Failed to edit message', () =>
          showDuring(threadId, { kind: 'edit', id: rowId, text }, async () => {
            try {
              await changeRow(threadId, rowId, { prompt: text, files, lock: false }, { idempotent: true });
            } catch (error) {
              // The text may have been saved although the answer was lost. The feed has then told so, and the agent may
              // have taken the message since.
              const row = serverRows(get(), threadId).find(({ id }) => id === rowId);
              const saved = row ? !row.locked && row.text : selectThreadMessages(get(), threadId)?.get(rowId)?.content;
              if (!saved || saved.trim() !== text.trim()) throw error;
            }
          }),
        ),

      async lockQueuedMessage(threadId, rowId) {
        unlocked.delete(rowId);
        let isLocked = false;
        await attempt('lockQueuedMessage', 'Failed to lock message', async () => {
          isLocked = await setLock(threadId, rowId, true);
        });
        return isLocked && selectQueuedMessages(get(), threadId).some(({ id }) => id === rowId);
      },

      async unlockQueuedMessage(threadId, rowId) {
        unlocked.add(rowId);
        const work = () => setLock(threadId, rowId, false);
        let isFree = await attempt('unlockQueuedMessage', 'Failed to unlock message', work);
        while (!isFree) {
          await sleep(UNLOCK_PAUSE_MS, undefined, clock);
          if (!unlocked.has(rowId) || !isQueued(threadId, rowId)) break;
          isFree = await work().then(
            () => true,
            () => false, // the user knows already
          );
        }
        unlocked.delete(rowId);
      },
    };
  };
