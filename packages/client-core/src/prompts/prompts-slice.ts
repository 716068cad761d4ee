import type {
  AskUserRequestedPayload,
  IntegrationConnectRequestedPayload,
  ServerPendingPrompt,
  ToolApprovalRequestedPayload,
} from '@vorn/gateway-api/thread-event-prompts';
import type { Slice } from '../store/vorn-state';
import type { OutgoingAsk, PendingPrompt } from './pending-prompt';

/** What threads wait for: their user's answers, and those of other people. */
export interface PromptsSlice {
  pendingPromptsByThread: ReadonlyMap<string, PendingPrompt>;
  outgoingAskByThread: ReadonlyMap<string, OutgoingAsk>;

  /** The prompt that a thread's record reports as open. A thread that shows one already keeps it. */
  surfacePendingPrompt(threadId: string, prompt: ServerPendingPrompt): void;
  surfaceAskUserPrompt(
    threadId: string,
    request: Pick<AskUserRequestedPayload, 'prompt_id' | 'tool_use_id' | 'content'>,
  ): void;
  surfaceOutgoingAsk(threadId: string, request: AskUserRequestedPayload): void;
  surfaceToolApprovalPrompt(threadId: string, request: ToolApprovalRequestedPayload): void;
  surfaceConnectIntegrationPrompt(
    threadId: string,
    request: Pick<IntegrationConnectRequestedPayload, 'prompt_id' | 'content'>,
  ): void;
  /** The prompt is settled, whoever settled it. */
  resolvePendingPrompt(threadId: string, promptId: string): void;
  /** The thread waits for nothing any more. */
  dropThreadPrompt(threadId: string): void;

  /** `action` is "allow", or "deny" with `cancel`. */
  respondToToolApproval(threadId: string, action: string, options?: { cancel?: boolean }): Promise<void>;
  /** Answers the question on show. After the last one, all answers are sent. */
  respondToAskUser(threadId: string, answer: string): Promise<void>;
  /** `draft` is what stands in the question's text field. */
  goBackPromptQuestion(threadId: string, draft?: string): Promise<void>;
  /** On the last question this answers the prompt, if there is an answer to that question. */
  goForwardPromptQuestion(threadId: string, draft?: string): Promise<void>;
  /** The sign-in page of the integration is open. */
  markConnectIntegrationConnecting(threadId: string): void;
  respondToConnectIntegration(threadId: string, status: 'connected' | 'cancelled'): Promise<void>;
  /** Takes back the question that the thread's agent has put to another person. */
  withdrawAsk(threadId: string): Promise<void>;
}

export const createPromptsSlice: Slice<PromptsSlice> = () => () =>
  ({ pendingPromptsByThread: new Map(), outgoingAskByThread: new Map() }) as unknown as PromptsSlice;
