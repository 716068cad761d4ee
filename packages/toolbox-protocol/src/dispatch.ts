import { apiPath } from '@vorn/gateway-api/api-path';
import { quick } from '@vorn/gateway-api/quick-schema';
import type { RestCallOptions } from '@vorn/gateway-api/rest-client';
import type { z } from '@vorn/gateway-api/z';
import { LocalDispatchError } from './device-failure';
import { deviceOpsPlatform, type LocalOutcome } from './device-ops-platform';

interface DeviceOperation {
  /** The operation's family and name, such as "fs.read". */
  operation: `${'fs' | 'git'}.${string}`;
  version: number;
  input: object;
  /** How often the gateway is asked. Absent for changes, which are sent only once. */
  retry?: RestCallOptions['retry'];
  /** The folder in which this machine runs it; its default folder when absent. */
  localWorkdir?: string;
  signal?: AbortSignal;
}

/** Reads that this machine answers without the gateway. `LOCAL_OPERATIONS` of the main process lets exactly these through. */
export const LOCALLY_ROUTED: ReadonlySet<string> = new Set([
  'fs.list:2',
  'fs.search:1',
  'fs.read:3',
  'fs.stat:3',
  'git.state:1',
  'git.working_tree:1',
  'git.log_page:2',
  'git.diff:1',
  'git.commit_info:1',
  'git.show_file:1',
]);

/** Returns the device's result, parsed by the schema. */
export async function callDevice<Result>(
  deviceId: string | null,
  operation: DeviceOperation,
  schema: z.ZodType<Result>,
): Promise<Result> {
  return quick(schema).parse(await dispatchDeviceOperation(deviceId, operation));
}

/**
 * Without a device id, the operation runs on this machine, which may not know its own id yet. Only reads can do that.
 */
export async function dispatchDeviceOperation(deviceId: string | null, call: DeviceOperation): Promise<unknown> {
  const { operation, version, input, retry, localWorkdir, signal } = call;
  const platform = deviceOpsPlatform();
  const local = LOCALLY_ROUTED.has(`${operation}:${version}`) ? platform.localInvoke : undefined;
  const here = local?.route();
  const workdir = localWorkdir ?? (deviceId === null ? '~' : here?.workdir);
  if (local?.invoke && workdir && (deviceId === null || deviceId === here?.deviceId)) {
    const outcome = await local.invoke({ operation, version, workdir, input }, signal);
    return resultOf(outcome, `${operation} v${version}`);
  }
  const device = deviceId ?? here?.deviceId;
  if (!device) {
    const problem = `${operation} v${version} has no local route and no device id to address a gateway call`;
    throw new LocalDispatchError('unsupported', problem);
  }
  const [family = ''] = operation.split('.');
  const path = apiPath`/api/devices/${device}/${family}/${operation}`;
  return platform.json('POST', path, { version, input }, { retry, signal, mayTakeLong: true });
}

function resultOf(outcome: LocalOutcome, label: string): unknown {
  switch (outcome.kind) {
    case 'result':
      return outcome.result;
    case 'error':
      throw new LocalDispatchError(
        outcome.code === 'unknown_operation' ? 'unsupported' : 'transient',
        `${label} failed locally (${outcome.code}): ${outcome.message}`,
        outcome.code === 'refused' ? outcome.message : null,
      );
    case 'failure':
      throw new LocalDispatchError(
        outcome.reason === 'not_allowed' ? 'unsupported' : 'transient',
        `${label} local dispatch failed (${outcome.reason}): ${outcome.message}`,
      );
  }
}
