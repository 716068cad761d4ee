import type { HttpPort } from '@vorn/gateway-api/http-port';
import { parseThreadEvent } from '@vorn/gateway-api/thread-events';
import { BACKFILL_PAGE, threads } from '@vorn/gateway-api/threads';
import type { GivenAnswers } from './pending-prompt';

/** Says that a prompt is answered, and by which answers, as far as that is known. */
export interface AnswerReceipt {
  given?: GivenAnswers;
}

/** Looks in the thread's log for the answer to a prompt. Returns null if it has none. */
export async function findAnswer(http: HttpPort, threadId: string, promptId: string): Promise<AnswerReceipt | null> {
  const { events } = await threads.listEvents(http, threadId, { order: 'desc', limit: BACKFILL_PAGE });
  for (const row of events) {
    const event = parseThreadEvent(row);
    switch (event?.type) {
      case 'ask_user.answered':
        if (event.payload.prompt_id === promptId) return { given: event.payload.response.answers };
        break;
      case 'tool.approval_resolved':
      case 'integration_connect.answered':
        if (event.payload.prompt_id === promptId) return {};
    }
  }
  return null;
}
