import { isThreadStatusActive, type ReasoningPin, type VThread } from '@vorn/gateway-api/thread';
import { type PendingEntry, settle, settleWhere } from '../store/overlay';
import { findInList } from './find-in-list';
import type { ThreadsPart } from './threads-runtime';
import type { PendingSends } from './threads-slice';

/** What a message that is being sent does to its thread. */
export interface ThreadSendPatch {
  /** Lists sort by it. Empty when the message only joins the queue: its thread keeps its place until the agent takes it. */
  sentAt: string;
  /** Whether the agent begins to work. False when the message only joins the queue. */
  busy: boolean;
  /** The thread's `completedAt` before the send. Records that still have it are older than the agent's new run. */
  gateAt: string | null;
  /** The choices that the message was sent with. */
  pins: Partial<Pick<VThread, 'modelAuto' | 'modelId' | 'enableThinking' | 'reasoningEffort' | 'reasoningByModel'>>;
  /** The service has accepted the message. */
  answered?: boolean;
}
export type PendingThreadSend = PendingEntry<ThreadSendPatch>;

const SEND_PATCHED_FIELDS = [
  'status',
  'updatedAt',
  'lastInteractionAt',
  'modelId',
  'modelAuto',
  'enableThinking',
  'reasoningEffort',
] as const satisfies (keyof VThread)[];

export const createPendingSends: ThreadsPart<PendingSends> =
  ({ uuid }) =>
  (set, get) => ({
    pendingThreadSends: [],

    issueThreadSend(threadId, patch) {
      const id = uuid();
      set(({ pendingThreadSends }) => ({
        pendingThreadSends: [
          ...pendingThreadSends.map((send) => (send.key === threadId ? withoutPins(send, patch.pins) : send)),
          { id, key: threadId, patch },
        ],
      }));
      return id;
    },

    ackThreadSend(sendId) {
      if (!get().pendingThreadSends.some(({ id }) => id === sendId)) return;
      set(({ threads, pendingThreadSends }) => ({
        pendingThreadSends: settleWhere(
          pendingThreadSends.map((send) =>
            send.id === sendId ? { ...send, patch: { ...send.patch, answered: true } } : send,
          ),
          (send) => send.id === sendId && isSendCarriedBy(findInList(threads, send.key), send),
        ),
      }));
    },

    settleThreadSend(sendId) {
      set(({ pendingThreadSends }) => ({ pendingThreadSends: settle(pendingThreadSends, sendId) }));
    },
  });

/** Removes the choices that a newer send makes anew. */
function withoutPins(send: PendingThreadSend, newer: ThreadSendPatch['pins']): PendingThreadSend {
  const pins = Object.entries(send.patch.pins);
  const left = pins.filter(([field]) => !Object.hasOwn(newer, field));
  return left.length === pins.length ? send : { ...send, patch: { ...send.patch, pins: Object.fromEntries(left) } };
}

/**
 * Whether the thread's record shows every effect of the send. Once the service has accepted the message, the record's
 * own times count.
 */
export function isSendCarriedBy(thread: VThread | undefined, { patch }: PendingThreadSend): boolean {
  const effect = patch.answered ? { ...patch, sentAt: '' } : patch;
  return thread !== undefined && applyThreadSendPatch(thread, effect) === thread;
}

/** Returns the same object when the thread already shows every effect of the send. */
export function applyThreadSendPatch(thread: VThread, patch: ThreadSendPatch): VThread {
  const { sentAt, busy, gateAt, pins, answered } = patch;
  // A thread that waits may go on to do so after the service has accepted the message.
  const isOld = thread.completedAt === null ? !answered : thread.completedAt === gateAt;
  const isAhead = busy && !isThreadStatusActive(thread.status) && isOld;
  const sent: VThread = {
    ...thread,
    ...pins,
    status: isAhead ? 'running' : thread.status,
    updatedAt: laterIso(thread.updatedAt, sentAt),
    lastInteractionAt: laterIso(thread.lastInteractionAt, sentAt),
  };
  const isSame =
    SEND_PATCHED_FIELDS.every((field) => sent[field] === thread[field]) &&
    sameReasoningPins(sent.reasoningByModel, thread.reasoningByModel);
  return isSame ? thread : sent;
}

function sameReasoningPins(
  a: Readonly<Record<string, ReasoningPin>> = {},
  b: Readonly<Record<string, ReasoningPin>> = {},
): boolean {
  if (a === b) return true;
  const pins = Object.entries(a);
  return (
    pins.length === Object.keys(b).length &&
    pins.every(([model, pin]) => {
      const other = Object.hasOwn(b, model) ? b[model] : undefined;
      return (
        other?.enableThinking === pin.enableThinking &&
        other.reasoningEffort === pin.reasoningEffort &&
        other.reasoningPro === pin.reasoningPro
      );
    })
  );
}

/** Works for times in the service's format, whose alphabetical order is their order in time. */
const laterIso = (a: string, b: string) => (a > b ? a : b);
