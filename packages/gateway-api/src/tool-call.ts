/*
 * Reads one tool call from its wire record into a camelCase view and defines the targets such a
 * call can have. The target union picks its member by `type`, so an unknown `type` or a malformed
 * device id fails the whole call record.
 */
import { ToolResultMetadataSchema } from './tool-result-metadata';
import { nullable, nullableString, uuid } from './wire';
import { z } from './z';

export const SingleDeviceTargetSchema = z.object({ type: z.literal('single'), device_id: uuid });
export const TransferTargetSchema = z.object({
  type: z.literal('transfer'),
  source_device_id: uuid,
  destination_device_id: uuid,
});
export const GatewayTargetSchema = z.object({ type: z.literal('gateway') });

/** Where a tool call runs: on a device, from one device to another, or in the gateway itself. */
export const ToolTargetSchema = z.discriminatedUnion('type', [
  SingleDeviceTargetSchema,
  TransferTargetSchema,
  GatewayTargetSchema,
]);
export type ToolTarget = z.infer<typeof ToolTargetSchema>;

/**
 * Result metadata that is absent, malformed or of an unknown type becomes null through `catch`,
 * then undefined in the transform, so the text result survives it.
 */
export const ToolCallViewSchema = z
  .object({
    tool_name: z.string(),
    tool_use_id: nullableString,
    args: z.record(z.string(), z.unknown()),
    target: nullable(ToolTargetSchema),
    result: nullableString,
    is_error: z.boolean(),
    result_metadata: ToolResultMetadataSchema.nullable().catch(null),
  })
  .transform((wire) => ({
    toolName: wire.tool_name,
    toolUseId: wire.tool_use_id,
    args: wire.args,
    target: wire.target,
    result: wire.result,
    isError: wire.is_error,
    resultMetadata: wire.result_metadata ?? undefined,
  }));
