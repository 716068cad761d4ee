import type { OutgoingAsk, PendingPrompt } from '@vorn/client-core/prompts/pending-prompt';
import { createContext } from 'react';

/**
 * What the agent asks below the transcript, where a prompt tells of the calls that wait for it. There is none below a
 * subagent's transcript.
 */
export const PromptBelowContext = createContext<PendingPrompt | OutgoingAsk | null>(null);
