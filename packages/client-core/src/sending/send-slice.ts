import { abortError } from '@vorn/gateway-api/abort';
import type { AttachmentBlock } from '@vorn/gateway-api/message-blocks';
import { beginPendingCreate, holdForPendingCreates } from '@vorn/gateway-api/pending-creates';
import { type MessageFile, type NewMessage, threads } from '@vorn/gateway-api/threads';
import type { ChatMessage } from '../feed/chat-message';
import type { Slice } from '../store/vorn-state';
import { findThreadById, selectWorkspaceProjectId } from '../threads/thread-selectors';
import { ensureSent, mayHaveArrived } from './ensure-sent';
import { type ModelPick, modelSelection, pickedModelPins, selectSendModelId } from './model-choice';
import { optimisticThread } from './optimistic-thread';
import { type ReasoningWishes, reasoningFields, resolveReasoning, threadReasoningPin } from './reasoning';
import { titleFromPrompt } from './thread-title';

/** What the user wrote, as the gateway gets it (`files`) and as the transcript shows it until then. */
interface Draft {
  prompt: string;
  staged?: ReasoningWishes;
  files: readonly MessageFile[];
  attachments: AttachmentBlock[];
  imageBlobs: NonNullable<ChatMessage['imageBlobs']>;
}

export interface ThreadDraft extends Draft {
  /** Null: the service chooses. */
  modelId: string | null;
  /** Absent for a thread that gets a workspace of its own. */
  workspaceId?: string | null;
  projectId?: string | null;
  /** Threads and to-dos of the briefing that the agent is to know about. */
  extraThreadIds?: readonly string[];
  extraTodoIds?: readonly string[];
}

export interface MessageDraft extends Draft {
  /** Absent: the thread's model stays. */
  modelPick?: ModelPick;
  clientEventId?: string;
  /** Waits until the agent is done, and does not start a turn. */
  queued?: boolean;
}

export interface SendSlice {
  /** Starts a thread with its first message. False: it failed, and everything is as before. */
  createThread(draft: ThreadDraft): Promise<boolean>;
  /** False: the message was not sent, and nothing of it is left. */
  continueThread(threadId: string, draft: MessageDraft): Promise<boolean>;
  /** Whether this window sent the message; true once for each, so that the transcript scrolls to it once. */
  claimLocalSend(clientEventId: string): boolean;
  /** Messages that have not left yet stay here: the next session may be another user's. */
  resetSendRuntime(): void;
}

const LOCAL_SEND_MEMORY = 256;
const ANSWER_WAIT_MS = 10_000;

const unlessEmpty = <Item>(items: readonly Item[] = []) => (items.length > 0 ? items : undefined);

export const createSendSlice: Slice<SendSlice> = ({ ports, events, uuid, clock }) => {
  const { http } = ports;
  const localSends: string[] = [];
  /** The message that was last sent to each thread. */
  const lastSends = new Map<string, string>();
  let isOver = false;

  const now = () => new Date(clock.now()).toISOString();

  function rememberLocalSend(clientEventId: string) {
    localSends.push(clientEventId);
    if (localSends.length > LOCAL_SEND_MEMORY) localSends.shift();
  }

  /**
   * The messages of a thread leave one after another, since on its way a request can overtake an earlier one. What the
   * user does to a message also waits until the gateway has it. An answer that doesn't come holds up neither for long.
   */
  async function deliver(threadId: string, message: NewMessage & { clientEventId: string }) {
    const { clientEventId } = message;
    const endCreate = beginPendingCreate(clientEventId);
    const earlier = lastSends.get(threadId);
    lastSends.set(threadId, clientEventId);
    await holdForPendingCreates(`${threadId} ${earlier}`);
    const stopWaiting = clock.after(ANSWER_WAIT_MS, endCreate);
    try {
      if (isOver) throw abortError();
      await threads.sendMessage(http, threadId, message);
    } finally {
      stopWaiting();
      endCreate();
    }
  }

  return (_, get) => {
    const findModel = (modelId: string | null) => get().availableModels.find((model) => model.modelId === modelId);

    function showMessage(threadId: string, clientEventId: string, { prompt, attachments, imageBlobs }: Draft) {
      const message = { eventId: clientEventId, content: prompt, attachments, imageBlobs };
      get().insertOptimisticUserMessage(threadId, message);
    }

    function takeBack(threadId: string, clientEventId: string) {
      get().dropOptimisticMessages(threadId, [clientEventId]);
      // That is where the message went if its thread has ended meanwhile.
      get().dropOptimisticQueuedMessage(threadId, clientEventId);
    }

    /** Whether the gateway has the thread although the request that creates it has failed. */
    async function isCreated(threadId: string, error: unknown): Promise<boolean> {
      if (!mayHaveArrived(error)) return false;
      try {
        // Asking for the thread itself would wait until its creation has ended.
        const { items } = await threads.list(http);
        return items.some(({ id }) => id === threadId);
      } catch (listError) {
        ports.onHttpError('createThread', listError);
        // Its own record has such a time, while the optimistic one has none.
        return Boolean(findThreadById(get(), threadId)?.lastTransitionAt);
      }
    }

    return {
      async createThread(draft) {
        const { prompt, modelId, workspaceId } = draft;
        const threadId = uuid();
        const clientEventId = uuid();
        rememberLocalSend(clientEventId);
        const model = findModel(modelId);
        const reasoning = resolveReasoning(model, draft.staged);
        const workspaceProjectId = workspaceId ? selectWorkspaceProjectId(get(), workspaceId) : null;
        const projectId = workspaceProjectId ?? draft.projectId ?? null;
        const title = titleFromPrompt(prompt);

        const endCreate = beginPendingCreate(threadId);
        const chosen = {
          id: threadId,
          title,
          prompt,
          projectId,
          workspaceId: workspaceId ?? null,
          modelId,
          ...reasoningFields(undefined, modelId, model, reasoning),
        };
        get().upsertThread(optimisticThread(chosen, now()));
        showMessage(threadId, clientEventId, draft);
        events.emit('threadCreated', { threadId, workspaceId: workspaceId ?? null });
        try {
          await threads.create(http, {
            id: threadId,
            projectId,
            prompt,
            workspaceId,
            title,
            clientEventId,
            modelSelection: modelSelection(modelId, model, reasoning),
            extraThreadIds: unlessEmpty(draft.extraThreadIds),
            extraTodoIds: unlessEmpty(draft.extraTodoIds),
            files: unlessEmpty(draft.files),
          });
        } catch (error) {
          if (!(await isCreated(threadId, error))) {
            get().discardThread(threadId);
            takeBack(threadId, clientEventId);
            events.emit('sendFailed', { threadId, kind: 'create', message: 'Failed to start thread', error });
            return false;
          }
        } finally {
          endCreate();
        }
        get().armThreadFeed(threadId);
        return true;
      },

      async continueThread(threadId, draft) {
        const { prompt, modelPick, staged, clientEventId = uuid(), queued } = draft;
        rememberLocalSend(clientEventId);
        const thread = findThreadById(get(), threadId);
        const modelId = selectSendModelId(get(), threadId, modelPick);
        const model = findModel(modelId);
        const pin = threadReasoningPin(thread, modelId);
        const reasoning = resolveReasoning(model, {
          enableThinking: staged?.enableThinking ?? pin?.enableThinking,
          reasoningEffort: staged?.reasoningEffort ?? pin?.reasoningEffort,
          reasoningPro: staged?.reasoningPro ?? pin?.reasoningPro,
        });

        if (queued) get().insertOptimisticQueuedMessage(threadId, { id: clientEventId, text: prompt });
        else {
          showMessage(threadId, clientEventId, draft);
          get().pruneQueuedOnPromotion(threadId, clientEventId);
        }
        const losesItsModel = thread?.modelAuto === false && modelId === null;
        const sendId = get().issueThreadSend(threadId, {
          sentAt: now(),
          busy: !queued,
          gateAt: thread?.lastTransitionAt ?? null,
          pins: {
            ...pickedModelPins(losesItsModel ? null : modelPick),
            ...(modelId !== null && reasoningFields(thread, modelId, model, reasoning)),
          },
        });

        const request = deliver(threadId, {
          prompt,
          clientEventId,
          queued: queued || undefined,
          files: unlessEmpty(draft.files),
          modelSelection: modelSelection(modelId ?? modelPick, model, reasoning),
        });
        try {
          await ensureSent(request, { ports, get, threadId, messageId: clientEventId });
        } catch (error) {
          takeBack(threadId, clientEventId);
          get().settleThreadSend(sendId);
          events.emit('sendFailed', { threadId, kind: 'continue', message: 'Failed to send message', error });
          return false;
        }
        get().confirmQueuedMessage(threadId, clientEventId);
        get().ackThreadSend(sendId);
        get().armThreadFeed(threadId);
        return true;
      },

      claimLocalSend(clientEventId) {
        const index = localSends.indexOf(clientEventId);
        if (index >= 0) localSends.splice(index, 1);
        return index >= 0;
      },

      resetSendRuntime() {
        isOver = true;
      },
    };
  };
};
