import { isThreadStatusTerminal, type ReasoningPin, type VThread } from '@vorn/gateway-api/thread';
import { overlay, type PendingEntry } from '../store/overlay';

/** A thread without a workspace counts as a workspace of its own. */
export const workspaceKeyOf = ({ workspaceId, id }: VThread) => workspaceId ?? id;

export type PendingThreadRename = PendingEntry<{
  title: string;
  /** The request has been sent. Before that, the rename is queued. */
  isSent?: boolean;
}>;

/** Applies to all threads of the workspace; `key` is the workspace's. */
export type PendingWorkspaceMove = PendingEntry<{
  projectId: string | null;
  /** The service has accepted the move. */
  answered?: boolean;
}>;

/** What a message that is being sent does to its thread. */
export interface ThreadSendPatch {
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

export const createThreadRenameOverlay = () =>
  overlay((thread: VThread, { title }: PendingThreadRename['patch']) =>
    thread.title === title ? thread : { ...thread, title },
  );

export const createThreadSendOverlay = () => overlay(applyThreadSendPatch);

export const createWorkspaceMoveOverlay = () =>
  overlay((thread: VThread, { projectId }: PendingWorkspaceMove['patch']) =>
    thread.projectId === projectId ? thread : { ...thread, projectId },
  );

/** Returns the same object when the thread already shows every effect of the send. */
export function applyThreadSendPatch(thread: VThread, patch: ThreadSendPatch): VThread {
  const { sentAt, busy, gateAt, pins } = patch;
  const isAhead = busy && isThreadStatusTerminal(thread.status) && thread.completedAt === gateAt && gateAt !== null;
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

export function sameReasoningPins(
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
