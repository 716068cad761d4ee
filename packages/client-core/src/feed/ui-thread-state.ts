import type { ThreadStatus } from '@vorn/gateway-api/thread';
import type { OutgoingAsk, PendingPrompt } from '../prompts/pending-prompt';

/** What a thread is doing, as its user sees it. */
export type UIThreadState =
  | { type: 'stopped'; threadStatus: ThreadStatus }
  | { type: 'awaiting_user_input'; prompt: PendingPrompt }
  | { type: 'awaiting_person'; ask: OutgoingAsk }
  | { type: 'running_tool_calls' }
  /** With the output tokens of the step so far. */
  | { type: 'inferencing'; tokens: number }
  | { type: 'awaiting_api_response' };
