import type {
  AskUserRequestedPayload,
  IntegrationConnectRequestedPayload,
  ServerPendingPrompt,
  ToolApprovalRequestedPayload,
} from '@vorn/gateway-api/thread-event-prompts';
import type { PromptsSlice } from './prompts-slice';

/** What to do with each kind of request, whether it comes from the thread's log or from its record. */
export interface PromptRequestEffects {
  askUserRequested(request: AskUserRequestedPayload): void;
  toolApprovalRequested(request: ToolApprovalRequestedPayload): void;
  integrationConnectRequested(request: IntegrationConnectRequestedPayload): void;
}

export function promptRequestEffects(get: () => PromptsSlice, threadId: string): PromptRequestEffects {
  return {
    askUserRequested(request) {
      if (request.addressee) get().surfaceOutgoingAsk(threadId, request);
      else get().surfaceAskUserPrompt(threadId, request);
    },
    toolApprovalRequested: (request) => get().surfaceToolApprovalPrompt(threadId, request),
    integrationConnectRequested: (request) => get().surfaceConnectIntegrationPrompt(threadId, request),
  };
}

export function dispatchPendingPrompt(prompt: ServerPendingPrompt, effects: PromptRequestEffects) {
  switch (prompt.kind) {
    case 'ask_user':
      return effects.askUserRequested(prompt.payload);
    case 'tool_approval':
      return effects.toolApprovalRequested(prompt.payload);
    case 'integration_connect':
      return effects.integrationConnectRequested(prompt.payload);
  }
}
