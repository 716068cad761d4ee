import type { Device } from '../resources/devices';
import type { JsonObject } from '../server/fields';
import { bash } from './bash';
import type { Place } from './conversation';

/** Where a tool runs, and the call that it runs for. */
interface Workplace extends Place {
  device: Device;
  workdir: string | undefined;
  tool_use_id: string;
  /** The state in which the agent last saw each file, by path. Without it, a write doesn't replace an existing file. */
  readTokens: Map<unknown, unknown>;
  onOutput(text: string): void;
}

export interface ToolAnswer {
  outcome: 'success' | 'error' | 'cancelled';
  text: string;
  /** The part of the result that clients show, if that is more than the text. */
  metadata?: object;
}

/** Carries out a tool call on a device. */
export type Tool = (input: JsonObject, workplace: Workplace) => Promise<ToolAnswer>;

function runOn(
  { userId, device, devices, signal, workdir }: Workplace,
  operation: string,
  version: number,
  input: JsonObject,
) {
  const request = { operation, version, input };
  return devices.run({ userId, deviceId: device.device_id }, request, { signal, workdir });
}

const listFiles: Tool = async (input, workplace) => {
  const settings = { recursive: false, max_entries: 200, ...input };
  const { variant, entries } = await runOn(workplace, 'fs.list', 2, settings);
  if (variant !== 'entries') return { outcome: 'error', text: `The folder can't be listed (${variant}).` };
  const lines = (entries as { path: string; file_type: string | null }[]).map(
    ({ path, file_type }) => path + (file_type === 'directory' ? '/' : ''),
  );
  return { outcome: 'success', text: lines.join('\n') };
};

const readFile: Tool = async ({ path }, workplace) => {
  const { variant, content, read_token } = await runOn(workplace, 'fs.read', 3, { path });
  if (variant !== 'text') return { outcome: 'error', text: `The file can't be read (${variant}).` };
  workplace.readTokens.set(path, read_token);
  const metadata = { type: 'file_read', device_id: workplace.device.device_id, path, read_token };
  return { outcome: 'success', text: String(content), metadata };
};

const writeFile: Tool = async (input, workplace) => {
  const { path } = input;
  const expected_read_token = workplace.readTokens.get(path);
  const { variant, read_token } = await runOn(workplace, 'fs.write', 1, { ...input, expected_read_token });
  if (variant !== 'written') return { outcome: 'error', text: 'I have not read this file as it is now.' };
  workplace.readTokens.set(path, read_token);
  return { outcome: 'success', text: 'Written.' };
};

/** How often an edit is tried again if the file changes at the same moment. */
const MOST_TRIES = 5;

const editFile: Tool = async ({ path, old_string, new_string }, workplace) => {
  for (let attempt = 0; attempt < MOST_TRIES; attempt++) {
    const { variant, content, read_token } = await runOn(workplace, 'fs.read', 3, { path });
    if (variant !== 'text') return { outcome: 'error', text: `The file can't be read (${variant}).` };
    const [before = '', ...after] = String(content).split(String(old_string));
    if (after.length !== 1)
      return { outcome: 'error', text: `This text stands there ${after.length} times, not once.` };
    const edited = { path, content: before + new_string + after[0], expected_read_token: read_token };
    const written = await runOn(workplace, 'fs.write', 1, edited);
    if (written.variant !== 'written') continue;
    workplace.readTokens.set(path, written.read_token);
    const metadata = { type: 'edit_file', start_line: before.split('\n').length, replacements: 1, path };
    return { outcome: 'success', text: 'Edited.', metadata };
  }
  return { outcome: 'error', text: 'Somebody else changes this file all the time.' };
};

/** Opens a file or folder for the user, beside the thread. */
const open: Tool = async ({ reference }, workplace) => {
  const { variant, path, file_type } = await runOn(workplace, 'fs.stat', 3, { path: reference });
  if (variant !== 'stat') return { outcome: 'error', text: `There is no ${reference}.` };
  const kind = file_type === 'directory' ? 'directory' : 'file';
  const target = { kind, device_id: workplace.device.device_id, path };
  return { outcome: 'success', text: 'Opened.', metadata: { type: 'open', target } };
};

/** The tools that the agent can run, by the names that transcripts show. */
export const tools = new Map<string, Tool>([
  ['bash', bash],
  ['edit_file', editFile],
  ['list_files', listFiles],
  ['open', open],
  ['read_file', readFile],
  ['write_file', writeFile],
]);
