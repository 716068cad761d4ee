import { apiPath, query } from './api-path';
import type { HttpPort } from './http-port';
import { type ParsedList, parsePage } from './read-lists';
import { AskUserPromptContentSchema } from './thread-event-prompts';
import { nullable, nullableString, uuid } from './wire';
import { z } from './z';

/** A question of another person's agent, which waits for this user. */
export const IncomingAskSchema = z
  .object({
    prompt_id: uuid,
    task_id: uuid,
    tool_use_id: z.string(),
    asker_label: z.string(),
    content: AskUserPromptContentSchema,
    requested_at: z.string(),
    delegate_task_id: nullable(uuid),
  })
  .transform((wire) => ({
    promptId: wire.prompt_id,
    /** The asker's thread. This user can answer its question, but not open it. */
    threadId: wire.task_id,
    toolUseId: wire.tool_use_id,
    /** Who asks. */
    askerLabel: wire.asker_label,
    questions: wire.content.questions,
    requestedAt: wire.requested_at,
    /** This user's own thread that works on the answer, once it was handed over. */
    delegateThreadId: wire.delegate_task_id,
  }));
export type IncomingAsk = z.infer<typeof IncomingAskSchema>;

async function list(http: HttpPort, { limit }: { limit?: number } = {}): Promise<ParsedList<IncomingAsk>> {
  return parsePage(await http.json('GET', `/api/asks${query({ limit })}`), 'asks', IncomingAskSchema, 'incoming ask');
}

/** Hands the question to the user's own agent. Returns the thread in which that agent works on it. */
async function delegate(http: HttpPort, promptId: string): Promise<string | null> {
  const json = await http.json('POST', apiPath`/api/asks/${promptId}/delegate`);
  return z.object({ task_id: nullableString }).parse(json).task_id;
}

export const asks = Object.freeze({ delegate, list });
