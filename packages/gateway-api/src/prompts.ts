import { apiPath } from './api-path';
import type { HttpPort } from './http-port';

/** What the user answers to what an agent asked: the permission to run tools, questions, a connected integration. */
export type PromptResponse =
  | { action: string }
  /** One for each question; null where none was given. */
  | { answers: readonly (string | null)[] }
  | { status: 'connected' | 'cancelled' };

async function respond(
  http: HttpPort,
  threadId: string,
  { promptId, response, cancel = false }: { promptId: string; response: PromptResponse; cancel?: boolean },
) {
  const body = { prompt_id: promptId, response, cancel };
  await http.json('POST', apiPath`/api/tasks/${threadId}/prompts`, body, { idempotent: true });
}

/** Takes back a question that the thread's agent has put to another person. */
async function withdraw(http: HttpPort, threadId: string, promptId: string) {
  const path = apiPath`/api/tasks/${threadId}/prompts/${promptId}/withdraw`;
  await http.json('POST', path, undefined, { idempotent: true });
}

export const prompts = Object.freeze({ respond, withdraw });
