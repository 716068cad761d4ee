import type { JsonObject } from '../frame/fields';
import type { Device } from '../resources/devices';
import { bash } from './bash';
import type { Place } from './conversation';

/** Where a tool runs, and for which call. */
export interface Workplace extends Place {
  device: Device;
  workdir: string | undefined;
  tool_use_id: string;
  onOutput(text: string): void;
}

export interface ToolAnswer {
  outcome: 'success' | 'error' | 'cancelled';
  text: string;
  /** What clients show of the result, when that is more than its text. */
  metadata?: object;
}

/** Does what the agent asked for, on a device. */
export type Tool = (input: JsonObject, workplace: Workplace) => Promise<ToolAnswer>;

const listFiles: Tool = async (input, { userId, device, devices, signal, workdir, onOutput }) => {
  const { variant, entries } = await devices.run(
    { userId, deviceId: device.device_id },
    { operation: 'fs.list', version: 2, input: { recursive: false, max_entries: 200, ...input } },
    { signal, workdir, onOutput },
  );
  if (variant !== 'entries') return { outcome: 'error', text: `The folder can't be listed (${variant}).` };
  const lines = (entries as { path: string; file_type: string | null }[]).map(
    ({ path, file_type }) => path + (file_type === 'directory' ? '/' : ''),
  );
  return { outcome: 'success', text: lines.join('\n') };
};

/** By the names that a transcript shows. */
export const tools = new Map<string, Tool>([
  ['bash', bash],
  ['list_files', listFiles],
]);
