import { VAutomationSchema } from '@vorn/gateway-api/automations';
import { VDeviceSchema } from '@vorn/gateway-api/devices';
import { VJobSchema } from '@vorn/gateway-api/jobs';
import { VProjectSchema } from '@vorn/gateway-api/projects';
import { quick } from '@vorn/gateway-api/quick-schema';
import { SuspendedReasonSchema, ThreadStatusSchema, VThreadSchema } from '@vorn/gateway-api/thread';
import { durableEventWithExtras } from '@vorn/gateway-api/thread-event-envelope';
import { signal } from '@vorn/gateway-api/thread-events';
import { VTriggerSchema } from '@vorn/gateway-api/triggers';
import { nullableString, nullableUuid, uuid } from '@vorn/gateway-api/wire';
import { WorkspaceSchema } from '@vorn/gateway-api/workspaces';
import { z } from '@vorn/gateway-api/z';

// What the gateway tells a user outside their threads' own feeds. Durable notifications make up the user's log: they
// arrive live and page by page from the history. Signals are live only. Members keep their wire names, but the records
// inside signals are converted as everywhere.

// ── durable notifications ──

const ReadStateExtras = {
  /** Null while unread. */
  acknowledged_at: nullableString,
  /** Null while the matter is open. */
  resolved_at: nullableString,
};

/** A thread's change of status. */
export const NotificationThreadTransitionedPayloadSchema = z.object({
  task_id: uuid,
  /** The thread's own event. */
  task_event_id: uuid,
  to_status: ThreadStatusSchema,
  /** The thread's title. */
  title: nullableString,
  summary: nullableString,
  reason: SuspendedReasonSchema,
});
export const NotificationThreadTransitionedSchema = durableEventWithExtras(
  'notification.task_transitioned',
  NotificationThreadTransitionedPayloadSchema,
  ReadStateExtras,
);
export type NotificationThreadTransitioned = z.infer<typeof NotificationThreadTransitionedSchema>;

/** Another user's agent asks this user something. */
export const NotificationAskReceivedPayloadSchema = z.object({
  prompt_id: uuid,
  /** The asker's thread. */
  task_id: uuid,
  asker_label: z.string(),
  summary: z.string(),
  question_count: z.number(),
});
export const NotificationAskReceivedSchema = durableEventWithExtras(
  'notification.ask_received',
  NotificationAskReceivedPayloadSchema,
  ReadStateExtras,
);

const AccountQuotaWarningPayloadSchema = z.object({ tier: z.string() });
export const AccountQuotaWarningSchema = durableEventWithExtras(
  'account.quota_warning',
  AccountQuotaWarningPayloadSchema,
  ReadStateExtras,
);

const AccountQuotaExhaustedPayloadSchema = z.object({ tier: z.string() });
export const AccountQuotaExhaustedSchema = durableEventWithExtras(
  'account.quota_exhausted',
  AccountQuotaExhaustedPayloadSchema,
  ReadStateExtras,
);

const AccountTierDegradedPayloadSchema = z.object({ from_tier: z.string(), to_tier: z.string() });
export const AccountTierDegradedSchema = durableEventWithExtras(
  'account.tier_degraded',
  AccountTierDegradedPayloadSchema,
  ReadStateExtras,
);

const AccountPlanChangedPayloadSchema = z.object({ from_plan: z.string(), to_plan: z.string() });
export const AccountPlanChangedSchema = durableEventWithExtras(
  'account.plan_changed',
  AccountPlanChangedPayloadSchema,
  ReadStateExtras,
);

/** The account has a plan for a time, as a gift. */
const AccountPromoGrantedPayloadSchema = z.object({ plan: z.string(), expires_at: z.string() });
export const AccountPromoGrantedSchema = durableEventWithExtras(
  'account.promo_granted',
  AccountPromoGrantedPayloadSchema,
  ReadStateExtras,
);

// ── signals ──

/** Also sent to the client that acknowledged the notification. */
export const NotificationAcknowledgedSignalSchema = signal('notification.acknowledged', {
  event_id: uuid,
  acknowledged_at: z.string(),
});
/** A question in this user's inbox was settled elsewhere. */
export const AskResolvedSignalSchema = signal('ask.resolved', { prompt_id: uuid });
export const DeviceUpdatedSignalSchema = signal('device.updated', { device: VDeviceSchema });
export const DeviceRemovedSignalSchema = signal('device.removed', { device_id: uuid });
export const ProjectUpdatedSignalSchema = signal('project.updated', { project: VProjectSchema });
export const WorkspaceUpdatedSignalSchema = signal('workspace.updated', { workspace: WorkspaceSchema });
export const ThreadUpdatedSignalSchema = signal('task.updated', { task: VThreadSchema });
export const JobUpdatedSignalSchema = signal('job.updated', { job: VJobSchema });
export const TriggerUpdatedSignalSchema = signal('trigger.updated', { trigger: VTriggerSchema });
export const AutomationUpdatedSignalSchema = signal('automation.updated', { automation: VAutomationSchema });
export const AutomationRemovedSignalSchema = signal('automation.removed', { automation_id: uuid, task_id: uuid });
export const VUserProfileSchema = z.object({ name: nullableString, avatar_url: nullableString });
export type VUserProfile = z.infer<typeof VUserProfileSchema>;
export const AccountProfileUpdatedSignalSchema = signal('account.profile_updated', { profile: VUserProfileSchema });
export const SessionRevokedSignalSchema = signal('session.revoked', {});

// ── the channel ──

export const NotificationFrameSchema = z.discriminatedUnion('type', [
  NotificationThreadTransitionedSchema,
  NotificationAskReceivedSchema,
  AccountQuotaWarningSchema,
  AccountQuotaExhaustedSchema,
  AccountTierDegradedSchema,
  AccountPlanChangedSchema,
  AccountPromoGrantedSchema,
  NotificationAcknowledgedSignalSchema,
  AskResolvedSignalSchema,
  DeviceUpdatedSignalSchema,
  DeviceRemovedSignalSchema,
  ProjectUpdatedSignalSchema,
  WorkspaceUpdatedSignalSchema,
  ThreadUpdatedSignalSchema,
  JobUpdatedSignalSchema,
  TriggerUpdatedSignalSchema,
  AutomationUpdatedSignalSchema,
  AutomationRemovedSignalSchema,
  AccountProfileUpdatedSignalSchema,
  SessionRevokedSignalSchema,
]);
type NotificationFrame = z.infer<typeof NotificationFrameSchema>;
export type DurableNotification = Extract<NotificationFrame, { durable: true }>;
export type NotificationSignal = Extract<NotificationFrame, { durable: false }>;

/** Reads a live frame or a row of the history. Null, with a warning, for what does not fit or is not known. */
export function parseNotificationFrame(value: unknown): NotificationFrame | null {
  const parsed = quick(NotificationFrameSchema).safeParse(value);
  if (parsed.success) return parsed.data;
  if (typeof value === 'object' && value !== null && 'type' in value)
    console.warn('[notifications] failed to parse', value.type, parsed.error.issues);
  return null;
}

/** The first frame of every socket. */
export const NotificationConnectedSchema = z.object({
  type: z.literal('connected'),
  user_id: z.string(),
  instance_id: nullableString,
  /** The newest notification of the user's log. */
  head_seq: z.number(),
  /** What the `channel_seq` of the first live frame is compared with; without it, lost frames go unnoticed. */
  channel_seq: z.number().optional(),
  /** What the gateway calls the device that this client runs on. */
  device_id: nullableUuid,
});
export type NotificationConnected = z.infer<typeof NotificationConnectedSchema>;

export function parseNotificationConnected(value: unknown): NotificationConnected | null {
  const parsed = NotificationConnectedSchema.safeParse(value);
  if (parsed.success) return parsed.data;
  console.warn('[notifications] failed to parse connected frame', parsed.error.issues);
  return null;
}

/** A page of the user's log. Rows that can't be read are left out. */
export const NotificationListResponseSchema = z
  .object({ notifications: z.array(z.unknown()), head_seq: z.number(), has_more: z.boolean() })
  .transform((wire) => {
    const frames = wire.notifications.map(parseNotificationFrame).filter((frame) => frame !== null);
    const signals = frames.filter((frame) => !frame.durable).map(({ type }) => type);
    if (signals.length > 0)
      console.warn('[notifications] REST list contained transport signals (server bug?)', signals);
    return {
      notifications: frames.filter((frame) => frame.durable),
      /** The newest row of the page, even if it can't be read. -1 for an empty page. */
      lastSeq: Math.max(-1, ...wire.notifications.map(seqOf)),
      hasMore: wire.has_more,
    };
  });
export type NotificationListResponse = z.infer<typeof NotificationListResponseSchema>;

function seqOf(row: unknown) {
  const { seq } = (row ?? {}) as { seq?: unknown };
  return Number.isInteger(seq) ? (seq as number) : -1;
}
