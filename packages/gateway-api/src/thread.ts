import { nullableString, uuid, writtenAt } from './wire';
import { z } from './z';

export const THREAD_STATUSES = [
  'pending',
  'running',
  'suspended',
  'completed',
  'failed',
  'cancelled',
  'unknown',
] as const;
export const ThreadStatusSchema = z.enum(THREAD_STATUSES).catch('unknown');
export type ThreadStatus = z.infer<typeof ThreadStatusSchema>;

export const SUSPENDED_REASONS = [
  'awaiting_user_input',
  'awaiting_approval',
  'awaiting_device',
  'awaiting_subagent',
  'instance_draining',
  'infra_transient',
  'sleeping',
  'unknown',
] as const;
export const SuspendedReasonSchema = z.enum(SUSPENDED_REASONS).nullish().catch('unknown');
export type SuspendedReason = (typeof SUSPENDED_REASONS)[number];

/** The reasons for which a thread waits on its user. */
export const ATTENTION_SUSPENDED_REASONS: readonly SuspendedReason[] = ['awaiting_user_input', 'awaiting_approval'];

export const ParticipantRoleSchema = z.enum(['messages', 'tools']);
type ParticipantRole = z.infer<typeof ParticipantRoleSchema>;

function isParticipantRole(role: string): role is ParticipantRole {
  return (ParticipantRoleSchema.options as string[]).includes(role);
}

/** A device that takes part in a thread. */
export const ParticipantSchema = z
  .object({
    device_id: uuid,
    roles: z.array(z.string()),
    workdir: z.string().nullish(),
  })
  .transform((wire) => ({
    deviceId: wire.device_id,
    roles: wire.roles.filter(isParticipantRole),
    /** Null: the project's folder on the device, else the device's own. */
    workdir: wire.workdir ?? null,
  }));

/** The reasoning that the user chose for one model. */
export const ReasoningPinSchema = z
  .object({
    enable_thinking: z.boolean().default(false),
    reasoning_effort: z.string().nullish(),
    reasoning_pro: z.boolean().default(false),
  })
  .transform((wire) => ({
    enableThinking: wire.enable_thinking,
    reasoningEffort: wire.reasoning_effort ?? undefined,
    reasoningPro: wire.reasoning_pro,
  }));
export type ReasoningPin = z.infer<typeof ReasoningPinSchema>;

/** Longer titles are cut. A title of a megabyte would block the window for seconds wherever it is drawn on one line. */
const MAX_TITLE_CHARS = 2000;

/**
 * A thread, which the wire calls a task. Older snapshots and the client's own optimistic rows lack the newer members.
 * If one of the three reasoning members is absent, whoever merges the record keeps the value that is already stored.
 */
export const VThreadSchema = z
  .object({
    id: uuid,
    status: ThreadStatusSchema,
    title: nullableString,
    prompt: z.string(),
    updated_at: writtenAt,
    last_interaction_at: z.string().optional(),
    suspended_reason: SuspendedReasonSchema,
    kind: z.string().default('interactive'),
    parent_task_id: nullableString,
    agent_name: nullableString,
    subagent_profile: nullableString,
    project_id: nullableString,
    workspace_id: nullableString,
    model_id: nullableString,
    model_auto: z.boolean().default(false),
    enable_thinking: z.boolean().optional(),
    reasoning_effort: z.string().nullish(),
    reasoning_by_model: z.record(z.string(), ReasoningPinSchema).optional(),
    participants: z.array(ParticipantSchema).default([]),
    message_count: z.number().default(0),
    archived: z.boolean().default(false),
    delete_after: z.string().nullish(),
    created_at: z.string().optional(),
    completed_at: z.string().nullish(),
  })
  .transform((wire) => ({
    id: wire.id,
    status: wire.status,
    title: wire.title?.slice(0, MAX_TITLE_CHARS) ?? null,
    /** The text that the thread was created with. */
    prompt: wire.prompt,
    updatedAt: wire.updated_at,
    /** Thread lists sort and group by it. */
    lastInteractionAt: wire.last_interaction_at ?? wire.updated_at,
    /** Compared with the time of later status changes, to ignore older ones. Null in an optimistic row. */
    lastTransitionAt: wire.updated_at as string | null,
    suspendedReason: wire.suspended_reason ?? null,
    /** "interactive", or "subagent" when another thread's agent started it. */
    kind: wire.kind,
    parentThreadId: wire.parent_task_id,
    agentName: wire.agent_name,
    subagentProfile: wire.subagent_profile,
    projectId: wire.project_id,
    workspaceId: wire.workspace_id,
    /** The model of the latest turn, also when the thread is on automatic choice. */
    modelId: wire.model_id,
    modelAuto: wire.model_auto,
    enableThinking: wire.enable_thinking,
    /** Null: explicitly cleared. */
    reasoningEffort: wire.reasoning_effort,
    reasoningByModel: wire.reasoning_by_model,
    participants: wire.participants,
    messageCount: wire.message_count,
    archived: wire.archived,
    /** Set on a thread that has been deleted. */
    deleteAfter: wire.delete_after ?? null,
    createdAt: wire.created_at ?? null,
    completedAt: wire.completed_at ?? null,
  }));
export type VThread = z.infer<typeof VThreadSchema> & {
  /** When this client last moved the thread's workspace. Older records name the project from before. */
  movedAt?: string;
};

export function parseThreadStatus(value: unknown): ThreadStatus {
  return ThreadStatusSchema.parse(value);
}

export function isThreadStatusActive(status: ThreadStatus) {
  return status === 'running' || status === 'pending';
}

export function isThreadStatusTerminal(status: ThreadStatus) {
  return status === 'completed' || status === 'failed' || status === 'cancelled';
}

export function isThreadNeedsAttention(status: ThreadStatus, suspendedReason: SuspendedReason | null) {
  return status === 'suspended' && suspendedReason !== null && ATTENTION_SUSPENDED_REASONS.includes(suspendedReason);
}
