import { nullableUuid, uuid } from './wire';
import { z } from './z';

export const UserProvenanceSchema = z.object({
  actor: z.literal('user'),
  sender_device_id: uuid,
  causation_id: nullableUuid,
});
export const LegacyUserProvenanceSchema = z.object({
  actor: z.literal('legacy_user'),
  sender_device_id: nullableUuid,
  causation_id: nullableUuid,
});
export const AgentProvenanceSchema = z.object({ actor: z.literal('agent'), causation_id: nullableUuid });
export const SystemProvenanceSchema = z.object({ actor: z.literal('system'), causation_id: nullableUuid });

/** Who caused an event. */
export const ProvenanceSchema = z.discriminatedUnion('actor', [
  UserProvenanceSchema,
  LegacyUserProvenanceSchema,
  AgentProvenanceSchema,
  SystemProvenanceSchema,
]);

/** What every durable event carries besides its type and payload, in a thread's log as in the user's notifications. */
export const DurableEnvelopeShape = {
  durable: z.literal(true),
  event_id: uuid,
  /** The position in the log: strictly rising, and the cursor of its pages. */
  seq: z.int(),
  schema_version: z.int(),
  timestamp: z.string(),
  /** For "agent.tool_calls" the "agent.message" that made the calls. */
  parent_event_id: nullableUuid,
  provenance: ProvenanceSchema,
  /** The number of a live frame. The channel counts without gaps, so a jump means that frames were lost. */
  channel_seq: z.int().optional(),
};

export function durableEvent<Type extends string, Payload extends z.ZodType>(type: Type, payload: Payload) {
  return durableEventWithExtras(type, payload, {});
}

/** `extras` are further members beside the envelope's. */
export function durableEventWithExtras<Type extends string, Payload extends z.ZodType, Extras extends z.ZodRawShape>(
  type: Type,
  payload: Payload,
  extras: Extras,
) {
  return z.object({ type: z.literal(type), ...DurableEnvelopeShape, ...extras, payload });
}
