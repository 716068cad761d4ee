import type { PendingPrompt } from '@vorn/client-core/prompts/pending-prompt';
import type { AppSlice } from '../app-state';
import { vornStore } from '../session/running-session';
import { type StoreView, storeView } from '../store-view';

export interface PromptsSlice {
  /** Prompts with answers that were not sent when the sign-in ran out. */
  begunPrompts: readonly PendingPrompt[];
  /** Stops the agent that waits for the answer to the prompt in view. */
  cancelPrompt(): Promise<void>;
}

export function selectVisiblePrompt({ app, domain }: StoreView): PendingPrompt | null {
  return (app.currentThreadId && domain.pendingPromptsByThread.get(app.currentThreadId)) || null;
}

export const promptsSessionDefaults = () => ({ begunPrompts: [] });

export const createPromptsSlice: AppSlice<PromptsSlice> = (_, get) => ({
  ...promptsSessionDefaults(),
  async cancelPrompt() {
    const prompt = selectVisiblePrompt(storeView());
    if (!prompt) return;
    const cancelled = vornStore().getState().abandonPrompt(prompt.threadId);
    get().requestChatComposerFocus();
    await cancelled;
  },
});
