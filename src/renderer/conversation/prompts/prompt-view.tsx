import type { PendingPrompt } from '@vorn/client-core/prompts/pending-prompt';
import { AskUserView } from './ask-user-view';
import { ConnectIntegrationView } from './connect-integration-view';
import { ToolApprovalView } from './tool-approval-view';

export interface PromptViewProps<Prompt = PendingPrompt> {
  prompt: Prompt;
  /** The user sees the prompt, and may answer it by keys. */
  isActive: boolean;
}

/** The card of whatever the agent waits for. */
export function PromptView({ prompt, isActive }: PromptViewProps) {
  switch (prompt.kind) {
    case 'tool_approval':
      return <ToolApprovalView key={prompt.promptId} prompt={prompt} isActive={isActive} />;
    case 'ask_user':
      return <AskUserView key={prompt.promptId} prompt={prompt} isActive={isActive} />;
    case 'integration_connect':
      return <ConnectIntegrationView key={prompt.promptId} prompt={prompt} isActive={isActive} />;
  }
}
