import type { AttachmentBlock } from '@vorn/gateway-api/message-blocks';
import type { MessageFile } from '@vorn/gateway-api/threads';
import type { ChatMessage } from '../feed/chat-message';
import type { Slice } from '../store/vorn-state';
import type { ReasoningWishes } from './reasoning';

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
  /** The model picked for this message; null picks automatic choice, absent keeps the thread's model. */
  modelPick?: string | null;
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
}

export const createSendSlice: Slice<SendSlice> = () => () => ({}) as SendSlice;
