import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import { type DeviceKind, deviceNameFor } from '@vorn/toolbox-protocol/device-display';
import { useMemo } from 'react';
import { type KnownDevice, type ProvenanceLookup, useToolScope } from '../tool-scope';

/** On which device a call ran, when, and which model made it. */
export interface Provenance {
  deviceName: string;
  deviceSlug: string;
  deviceKind: DeviceKind;
  /** Null for a call that has yet to run. */
  timestamp: string | null;
  modelName: string;
  modelSlug: string;
}

export interface TransferProvenance {
  source: Provenance;
  destination: Provenance;
}

/** At most one of the two is set. Calls that need no device have neither. */
export interface CallProvenance {
  single?: Provenance | null;
  transfer?: TransferProvenance | null;
}

type Call = Pick<ToolCallInfo, 'target' | 'modelId' | 'dispatchedAt'>;
type DeviceFields = Pick<Provenance, 'deviceName' | 'deviceSlug' | 'deviceKind'>;

function deviceFields(device: KnownDevice | undefined, slug = '<unknown>'): DeviceFields {
  return {
    deviceName: deviceNameFor(device) ?? 'Unknown device',
    deviceSlug: device?.slug ?? slug,
    deviceKind: device?.kind ?? 'desktop',
  };
}

export function resolveDeviceFields(deviceId: string, devices: readonly KnownDevice[]): DeviceFields {
  return deviceFields(devices.find((device) => device.deviceId === deviceId));
}

function modelFields(modelId: string | null, { models }: ProvenanceLookup) {
  const model = models.find((one) => one.modelId === modelId);
  return { modelName: model?.name ?? modelId ?? 'Unknown model', modelSlug: modelId ?? '<unknown>' };
}

export function resolveCallFields({ modelId, dispatchedAt }: Call, lookup: ProvenanceLookup) {
  return { timestamp: dispatchedAt, ...modelFields(modelId ?? lookup.threadModelId, lookup) };
}

/** Returns on which device a call ran; null unless it was one device. */
export function singleDeviceProvenance(call: Call, lookup: ProvenanceLookup): Provenance | null {
  if (call.target?.type !== 'single') return null;
  return { ...resolveDeviceFields(call.target.device_id, lookup.devices), ...resolveCallFields(call, lookup) };
}

/** Returns the two devices between which a call moved something; null for other calls. */
function transferDeviceProvenance(call: Call, lookup: ProvenanceLookup): TransferProvenance | null {
  if (call.target?.type !== 'transfer') return null;
  const fields = resolveCallFields(call, lookup);
  return {
    source: { ...resolveDeviceFields(call.target.source_device_id, lookup.devices), ...fields },
    destination: { ...resolveDeviceFields(call.target.destination_device_id, lookup.devices), ...fields },
  };
}

/** Where the agent's call ran. */
export function useCallProvenance(tc: ToolCallInfo): CallProvenance {
  const { lookup } = useToolScope();
  return useMemo(
    () => ({ single: singleDeviceProvenance(tc, lookup), transfer: transferDeviceProvenance(tc, lookup) }),
    [tc, lookup],
  );
}

type Intent = Pick<ToolCallInfo, 'args'>;

/** Returns the device of a call that waits for its user's approval. Such a call names devices by their slugs. */
export function approvalDeviceProvenance({ args: { device } }: Intent, lookup: ProvenanceLookup): Provenance | null {
  return bySlug(device, lookup);
}

export function approvalTransferProvenance({ args }: Intent, lookup: ProvenanceLookup): TransferProvenance | null {
  const source = bySlug(args.source_device, lookup);
  const destination = bySlug(args.destination_device, lookup);
  return source && destination && { source, destination };
}

function bySlug(slug: unknown, lookup: ProvenanceLookup): Provenance | null {
  if (typeof slug !== 'string' || slug === '') return null;
  const device = lookup.devices.find((one) => one.slug === slug);
  return { ...deviceFields(device, slug), timestamp: null, ...modelFields(lookup.threadModelId, lookup) };
}
