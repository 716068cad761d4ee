import { GOAL_STATES } from './goals';
import { AttachmentBlockSchema, ImageBlockSchema } from './message-blocks';
import { QueuedMessageInfoSchema } from './queued-message';
import { quick } from './quick-schema';
import { SuspendedReasonSchema, ThreadStatusSchema, VThreadSchema } from './thread';
import { costMembers } from './thread-cost';
import { DurableEnvelopeShape, durableEvent } from './thread-event-envelope';
import {
  AskUserRequestedPayloadSchema,
  IntegrationConnectRequestedPayloadSchema,
  ToolApprovalRequestedPayloadSchema,
} from './thread-event-prompts';
import { ToolTargetSchema } from './tool-call';
import { ToolResultMetadataSchema } from './tool-result-metadata';
import { nullableString, uuid } from './wire';
import { z } from './z';

// What happens in a thread. Durable events make up its log: they arrive live over the thread's feed socket and page by
// page from its history. Signals are live only and never stored. Members keep their wire names.

// ── messages ──

/** Its event id is the one that the client sent along as `client_event_id`. */
export const UserMessagePayloadSchema = z.object({
  text: z.string(),
  attachments: z.array(AttachmentBlockSchema).default([]),
  images: z.array(ImageBlockSchema).default([]),
});
export type UserMessagePayload = z.infer<typeof UserMessagePayloadSchema>;
export const UserMessageEventSchema = durableEvent('user.message', UserMessagePayloadSchema);

export const TokenUsageSchema = z
  .object({
    input: z.int(),
    output: z.int(),
    cache_read: z.int().nullish(),
    cache_creation: z.int().nullish(),
  })
  .transform((wire) => ({
    input: wire.input,
    output: wire.output,
    cacheRead: wire.cache_read ?? 0,
    cacheCreate: wire.cache_creation ?? 0,
  }));

/** One finished step of the agent. Its event id is the one under which the text was streamed. */
export const AgentMessagePayloadSchema = z.object({
  text: nullableString,
  /** The model provider's id, under which costs are filed. */
  api_message_id: nullableString,
  tokens: TokenUsageSchema,
  model_id: nullableString,
});
export const AgentMessageEventSchema = durableEvent('agent.message', AgentMessagePayloadSchema);

/** A step that was cut short, with the text it had come to. */
export const AgentMessageAbortedPayloadSchema = z.object({
  text: nullableString,
  reason: z.enum(['cancelled', 'error']).catch('error'),
  tokens: TokenUsageSchema,
  api_message_id: nullableString,
});
export const AgentMessageAbortedEventSchema = durableEvent('agent.message_aborted', AgentMessageAbortedPayloadSchema);

// ── tools ──

export const ToolUseRequestSchema = z
  .object({ tool_use_id: z.string(), tool_name: z.string(), input: z.record(z.string(), z.unknown()) })
  .transform(({ tool_use_id, tool_name, input }) => ({ tool_use_id, tool_name, args: input }));

/** The calls of a step, which the envelope's `parent_event_id` names. */
export const AgentToolCallsPayloadSchema = z.object({ tool_uses: z.array(ToolUseRequestSchema) });
export const AgentToolCallsEventSchema = durableEvent('agent.tool_calls', AgentToolCallsPayloadSchema);

export const ToolDispatchedPayloadSchema = z.object({ tool_use_id: z.string(), target: ToolTargetSchema });
export const ToolDispatchedEventSchema = durableEvent('tool.dispatched', ToolDispatchedPayloadSchema);

export const ToolCompletedPayloadSchema = z.object({
  tool_use_id: z.string(),
  /** Decides the outcome of older events, which have no `outcome`. */
  is_error: z.boolean().nullable().catch(null),
  result: z.string(),
  result_metadata: ToolResultMetadataSchema.nullable().catch(null),
  outcome: z.enum(['success', 'error', 'cancelled']).nullable().catch(null),
});
export type ToolCompletedPayload = z.infer<typeof ToolCompletedPayloadSchema>;
export const ToolCompletedEventSchema = durableEvent('tool.completed', ToolCompletedPayloadSchema);

// ── the thread itself ──

export const ThreadTransitionedPayloadSchema = z.object({
  from_status: ThreadStatusSchema,
  to_status: ThreadStatusSchema,
  reason: SuspendedReasonSchema,
  error: nullableString,
  /** A thread that completed with "error" has failed. */
  result_status: z.enum(['success', 'error']).nullable().catch(null),
  result_summary: nullableString,
});
export type ThreadTransitionedPayload = z.infer<typeof ThreadTransitionedPayloadSchema>;
export const ThreadTransitionedEventSchema = durableEvent('task.transitioned', ThreadTransitionedPayloadSchema);

/** The agent's context was compacted. */
export const CompactionMarkerPayloadSchema = z.object({ recovery_count: z.int().default(0) });
export const CompactionMarkerEventSchema = durableEvent('compaction.marker', CompactionMarkerPayloadSchema);

/** Something woke the thread: a job, a timer, an automation, a subagent, another thread's message. */
export const TriggerDeliveredPayloadSchema = z.object({
  text: z.string(),
  source: z.string(),
  trigger_id: uuid,
  elapsed: z.string().nullable().catch(null),
  at: z.string().nullable().catch(null),
});
export const TriggerDeliveredEventSchema = durableEvent('trigger.delivered', TriggerDeliveredPayloadSchema);

export const GoalChangedPayloadSchema = z.object({
  goal_id: uuid,
  state: z.enum(GOAL_STATES).catch('executing'),
  objective: z.string(),
  success_conditions: z.array(z.string()).nullable().catch(null),
  max_usd: z.number().nullable().catch(null),
  last_eval_verdict: z.enum(['met', 'not_met']).nullable().catch(null),
  last_eval_rationale: nullableString,
  result_summary: nullableString,
});
export type GoalChangedPayload = z.infer<typeof GoalChangedPayloadSchema>;
export const GoalChangedEventSchema = durableEvent('goal.changed', GoalChangedPayloadSchema);

// ── prompts ──

export const AskUserRequestedEventSchema = durableEvent('ask_user.requested', AskUserRequestedPayloadSchema);

/** One answer for each question; several choices come as a list. */
export const AskUserAnsweredPayloadSchema = z.object({
  prompt_id: uuid,
  response: z.object({ answers: z.array(z.union([z.string(), z.array(z.string())])) }),
});
export const AskUserAnsweredEventSchema = durableEvent('ask_user.answered', AskUserAnsweredPayloadSchema);

export const IntegrationConnectRequestedEventSchema = durableEvent(
  'integration_connect.requested',
  IntegrationConnectRequestedPayloadSchema,
);

export const IntegrationConnectAnsweredPayloadSchema = z.object({
  prompt_id: uuid,
  response: z.object({ status: z.enum(['connected', 'cancelled']) }),
});
export const IntegrationConnectAnsweredEventSchema = durableEvent(
  'integration_connect.answered',
  IntegrationConnectAnsweredPayloadSchema,
);

export const ToolApprovalRequestedEventSchema = durableEvent(
  'tool.approval_requested',
  ToolApprovalRequestedPayloadSchema,
);

export const ApprovalDecisionSchema = z.object({
  tool_use_id: z.string(),
  decision: z.enum(['allow', 'deny']),
  reason: nullableString,
});
export const ToolApprovalResolvedPayloadSchema = z.object({
  prompt_id: uuid,
  decisions: z.array(ApprovalDecisionSchema),
});
export const ToolApprovalResolvedEventSchema = durableEvent(
  'tool.approval_resolved',
  ToolApprovalResolvedPayloadSchema,
);

// ── signals ──

/** A frame that is only sent live, and never stored. */
export function signal<Type extends string, Shape extends z.ZodRawShape>(type: Type, shape: Shape) {
  return z.object({ type: z.literal(type), durable: z.literal(false), ...shape });
}

/** The next piece of a step's text; the event id is that of its later "agent.message". */
export const ThreadStreamSignalSchema = signal('task.stream', { event_id: uuid, chunk: z.string() });
/** The step's text starts over. */
export const ThreadStreamResetSignalSchema = signal('task.stream.reset', { event_id: uuid });
export const ThreadTokenProgressSignalSchema = signal('task.token_progress', {
  event_id: uuid,
  /** The number for the whole step so far. */
  output_tokens: z.int(),
});
export const ThreadCostSignalSchema = signal('task.cost', { ...costMembers, api_message_id: z.string() });
export type ThreadCostSignal = z.infer<typeof ThreadCostSignalSchema>;
export const ThreadQueuedMessageSignalSchema = signal('task.queued_message', { message: QueuedMessageInfoSchema });
export const ThreadQueuedMessageRemovedSignalSchema = signal('task.queued_message_removed', { id: uuid });
/** The next piece of a running call's output. */
export const ToolProgressSignalSchema = signal('tool.progress', { tool_use_id: z.string(), chunk: z.string() });

// ── the feed ──

export const ThreadEventSchema = z.discriminatedUnion('type', [
  UserMessageEventSchema,
  AgentMessageEventSchema,
  AgentMessageAbortedEventSchema,
  AgentToolCallsEventSchema,
  ThreadTransitionedEventSchema,
  ToolDispatchedEventSchema,
  ToolCompletedEventSchema,
  CompactionMarkerEventSchema,
  TriggerDeliveredEventSchema,
  AskUserRequestedEventSchema,
  AskUserAnsweredEventSchema,
  IntegrationConnectRequestedEventSchema,
  IntegrationConnectAnsweredEventSchema,
  ToolApprovalRequestedEventSchema,
  ToolApprovalResolvedEventSchema,
  GoalChangedEventSchema,
  ThreadStreamSignalSchema,
  ThreadStreamResetSignalSchema,
  ThreadTokenProgressSignalSchema,
  ThreadCostSignalSchema,
  ThreadQueuedMessageSignalSchema,
  ThreadQueuedMessageRemovedSignalSchema,
  ToolProgressSignalSchema,
]);

export const KNOWN_THREAD_EVENT_TYPES: ReadonlySet<string> = new Set(
  ThreadEventSchema.options.map((option) => option.shape.type.value),
);

/** A durable event of a newer gateway: it shows nothing, but its `seq` counts, so that cursors move past it. */
export const UnknownDurableEventSchema = z
  .object({ type: z.string(), ...DurableEnvelopeShape, payload: z.unknown().optional() })
  .transform((wire) => ({ ...wire, type: '__unknown__' as const, kind: wire.type }));

export type ThreadEvent = z.infer<typeof ThreadEventSchema> | z.infer<typeof UnknownDurableEventSchema>;
export type DurableThreadEvent = Extract<ThreadEvent, { durable: true }>;
export type ThreadSignal = Extract<ThreadEvent, { durable: false }>;

/** Reads a live frame or a row of the history. Null, with a warning, for what does not fit. */
export function parseThreadEvent(value: unknown): ThreadEvent | null {
  const parsed = quick(ThreadEventSchema).safeParse(value);
  if (parsed.success) return parsed.data;
  if (typeof value !== 'object' || value === null || !('type' in value)) return null;
  const { type } = value;
  if (typeof type !== 'string' || KNOWN_THREAD_EVENT_TYPES.has(type)) {
    console.warn('[thread-feed] failed to parse', type, parsed.error.issues);
    return null;
  }
  const unknown = UnknownDurableEventSchema.safeParse(value);
  if (!unknown.success) {
    console.warn('[thread-feed] unknown kind with malformed durable envelope', type, unknown.error.issues);
    return null;
  }
  console.info('[thread-feed] accepting unknown durable event kind opaquely (cursor will advance)', type);
  return unknown.data;
}

/** A step whose text is being streamed at the time of connecting. */
export const PartialStepSchema = z.object({ event_id: uuid, text: z.string() });
export type PartialStep = z.infer<typeof PartialStepSchema>;

/** The first frame of every feed socket. */
export const ThreadFeedConnectedSchema = z.object({
  type: z.literal('connected'),
  instance_id: nullableString,
  task: VThreadSchema,
  /** The newest event of the log. */
  head_seq: z.int(),
  /** What the `channel_seq` of the first live frame is compared with; without it, lost frames go unnoticed. */
  channel_seq: z.int().optional(),
  partial_steps: z.array(PartialStepSchema).default([]),
  /** The whole queue, in the order in which the agent will take it. */
  queued_messages: z.array(QueuedMessageInfoSchema).default([]),
});
export type ThreadFeedConnected = z.infer<typeof ThreadFeedConnectedSchema>;

export function parseThreadFeedConnected(value: unknown): ThreadFeedConnected | null {
  const parsed = ThreadFeedConnectedSchema.safeParse(value);
  if (parsed.success) return parsed.data;
  console.warn('[thread-feed] failed to parse connected frame', parsed.error.issues);
  return null;
}
