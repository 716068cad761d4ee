import { apiPath } from './api-path';
import type { HttpPort } from './http-port';

/** The user's answer to a prompt of an agent, which asks to run tools, asks questions or wants an integration connected. */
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
