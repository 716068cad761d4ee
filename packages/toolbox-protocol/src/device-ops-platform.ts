import type { RestClient, RestConfig } from '@vorn/gateway-api/rest-client';

/** How device operations leave this process. */
export interface DeviceOpsPlatform {
  json: RestClient['json'];
  /** For answers that are no JSON. */
  rest: RestConfig;
  /** Absent where no toolbox runs on this machine. */
  localInvoke?: LocalInvoke;
}

export interface LocalInvoke {
  /** This machine's id and default folder; null while they are not known. */
  route(): { deviceId: string | null; workdir: string | null };
  /** Absent if only the gateway reaches this machine's toolbox. */
  invoke?(request: LocalRequest, signal?: AbortSignal): Promise<LocalOutcome>;
}

export interface LocalRequest {
  operation: string;
  version: number;
  /** Relative paths in the input start here. */
  workdir: string;
  input: object;
}

export type LocalOutcome =
  | { kind: 'result'; result: unknown }
  /** The toolbox refused. */
  | { kind: 'error'; code: string; message: string }
  /** The toolbox was not asked, or did not answer. */
  | { kind: 'failure'; reason: string; message: string };

let installed: DeviceOpsPlatform | null = null;

export function installDeviceOpsPlatform(platform: DeviceOpsPlatform) {
  installed = platform;
}

export function deviceOpsPlatform(): DeviceOpsPlatform {
  if (!installed) throw new Error('device operations used before installDeviceOpsPlatform');
  return installed;
}
