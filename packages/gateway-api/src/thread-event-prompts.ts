import { nullable, nullableString, uuid } from './wire';
import { z } from './z';

// What the agent asks, and waits for: answers, the permission to run tools, a connected integration. The same payloads
// come as events of the thread and as the prompts that its record reports as open.

export const AskUserOptionSchema = z.object({ label: z.string(), description: nullableString });

export const PromptQuestionSchema = z.object({
  question: z.string(),
  header: nullableString,
  freetext: z.boolean().default(false),
  options: nullable(z.array(AskUserOptionSchema)),
  multi_select: z.boolean().default(false),
});
export type PromptQuestion = z.infer<typeof PromptQuestionSchema>;

export const AskUserPromptContentSchema = z.object({ questions: z.array(PromptQuestionSchema) });

export const AskUserRequestedPayloadSchema = z.object({
  prompt_id: uuid,
  tool_use_id: z.string(),
  content: AskUserPromptContentSchema,
  /** Set when the question goes to another person, who answers it in their own inbox. */
  addressee: nullableString,
});
export type AskUserRequestedPayload = z.infer<typeof AskUserRequestedPayloadSchema>;

/** A tool call that waits for the user's permission. */
export const ToolCallIntentSchema = z
  .object({ tool_use_id: z.string(), name: z.string(), input: z.record(z.string(), z.unknown()) })
  .transform(({ tool_use_id, name, input }) => ({ tool_use_id, name, args: input }));
export type ToolCallIntent = z.infer<typeof ToolCallIntentSchema>;

export const ToolApprovalRequestedPayloadSchema = z.object({ prompt_id: uuid, tools: z.array(ToolCallIntentSchema) });
export type ToolApprovalRequestedPayload = z.infer<typeof ToolApprovalRequestedPayloadSchema>;

export const IntegrationConnectPromptContentSchema = z.object({
  tool_use_id: z.string(),
  kind: z.enum(['catalog', 'custom']),
  slug: z.string(),
  display_name: z.string(),
  auth_mode: z.enum(['oauth', 'static_headers']).catch('oauth'),
  url: nullableString,
});
export type IntegrationConnectPromptContent = z.infer<typeof IntegrationConnectPromptContentSchema>;

export const IntegrationConnectRequestedPayloadSchema = z.object({
  prompt_id: uuid,
  tool_use_id: z.string(),
  content: IntegrationConnectPromptContentSchema,
});
export type IntegrationConnectRequestedPayload = z.infer<typeof IntegrationConnectRequestedPayloadSchema>;

export const AskUserPendingPromptSchema = z.object({
  kind: z.literal('ask_user'),
  prompt_id: uuid,
  payload: AskUserRequestedPayloadSchema,
});
export const ToolApprovalPendingPromptSchema = z.object({
  kind: z.literal('tool_approval'),
  prompt_id: uuid,
  payload: ToolApprovalRequestedPayloadSchema,
});
export const IntegrationConnectPendingPromptSchema = z.object({
  kind: z.literal('integration_connect'),
  prompt_id: uuid,
  payload: IntegrationConnectRequestedPayloadSchema,
});

/** An open prompt, as the reply for a single thread lists it. */
export const ServerPendingPromptSchema = z.discriminatedUnion('kind', [
  AskUserPendingPromptSchema,
  ToolApprovalPendingPromptSchema,
  IntegrationConnectPendingPromptSchema,
]);
export type ServerPendingPrompt = z.infer<typeof ServerPendingPromptSchema>;

/** Null, with a warning, for a prompt that this client does not know. */
export function parseServerPendingPrompt(value: unknown): ServerPendingPrompt | null {
  const parsed = ServerPendingPromptSchema.safeParse(value);
  if (parsed.success) return parsed.data;
  const kind = (value as { kind?: unknown } | null | undefined)?.kind;
  console.warn('[prompts] failed to parse pending prompt', kind, parsed.error.issues);
  return null;
}
