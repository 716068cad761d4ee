import { type ChildProcessWithoutNullStreams, execFile, spawn } from 'node:child_process';
import { once } from 'node:events';
import { dirname, join, resolve } from 'node:path';

const TOOLBOX_VERSION_TIMEOUT_MS = 5_000;

export interface ToolboxProgram {
  command: string;
  args: string[];
  /** The path of the module that belongs to the program. No other module knows the program's read tokens. */
  module: string;
}

/**
 * Returns the program that `VORN_TOOLBOX_BIN` names, or else the application's. A release has the one that the production
 * gateway knows, other builds our own, which the local gateway knows.
 */
export function findToolboxProgram(
  applicationDir: string,
  env: NodeJS.ProcessEnv,
  releaseBuild = __VORN_RELEASE_BUILD__,
): ToolboxProgram {
  const command = env.VORN_TOOLBOX_BIN || (releaseBuild && join(applicationDir, 'resources/vorn-toolbox-user'));
  if (command) return { command, args: [], module: resolve(dirname(command), 'vorn-toolbox-native.node') };
  const dir = join(applicationDir, 'out/toolbox');
  return { command: process.execPath, args: [join(dir, 'index.js')], module: join(dir, 'module.js') };
}

/** Starts the program. Rejects if it can't be started. */
export async function spawnToolbox({ command, args }: ToolboxProgram): Promise<ChildProcessWithoutNullStreams> {
  console.info(`[toolbox] spawning: ${[command, ...args].join(' ')} --supervised`);
  const child = spawn(command, [...args, '--supervised'], { stdio: 'pipe', windowsHide: true });
  await once(child, 'spawn');
  return child;
}

/** Returns a function that asks the program for its version. The answer is remembered, but a failure isn't. */
export function createVersionProbe({ command, args }: ToolboxProgram, timeoutMs = TOOLBOX_VERSION_TIMEOUT_MS) {
  let probe: Promise<string | null> | null = null;
  return async () => {
    probe ??= new Promise((resolve) => {
      const options = { timeout: timeoutMs, killSignal: 'SIGKILL', windowsHide: true } as const;
      execFile(command, [...args, '--version'], options, (error, stdout) =>
        resolve(error ? null : stdout.trim() || null),
      );
    });
    const version = await probe;
    if (version === null) probe = null;
    return version;
  };
}

// ── what it is told and what it prints: a JSON object in each line of its standard streams ──

const CONTROL_PROTOCOL_VERSION = 1;

export type ToolboxControlCommand =
  /** Connects, or connects again, with this address and token. */
  | { type: 'config.set'; gateway_url: string; token: string }
  /** Checks the connection now. Ends a "park". */
  | { type: 'kick'; reason: KickReason }
  /** Disconnects from the gateway until the next "kick". */
  | { type: 'park'; reason: 'suspend' };

export type KickReason = 'resume' | 'network_online';

/** Has an open type, since a newer program may send events that this version doesn't know. */
type ToolboxControlEvent = { type: string } & Record<string, unknown>;

/** Returns null for a line that is no event. The program may print anything. */
function parseControlEvent(line: string): ToolboxControlEvent | null {
  let value: unknown;
  try {
    value = JSON.parse(line);
  } catch {
    return null;
  }
  const isEvent = typeof value === 'object' && value !== null && 'type' in value && typeof value.type === 'string';
  return isEvent ? (value as ToolboxControlEvent) : null;
}

/** Returns what the log says about a line of the program, and the version if the program tells it there. */
export function readProgramLine(line: string): { text: string; version?: string } {
  const event = parseControlEvent(line);
  switch (event?.type) {
    case undefined:
      return { text: line };
    case 'hello': {
      const version = textOr(event.version, 'unknown');
      const protocol = typeof event.control_protocol === 'number' ? event.control_protocol : 0;
      if (protocol !== CONTROL_PROTOCOL_VERSION) {
        console.error(
          `[toolbox] control protocol mismatch: binary speaks ${protocol}, expected ${CONTROL_PROTOCOL_VERSION}`,
        );
      }
      return { text: `hello version=${version} control_protocol=${protocol}`, version };
    }
    case 'state.connecting':
      return { text: 'state: connecting' };
    case 'state.registered':
      return { text: 'state: registered' };
    case 'state.disconnected':
      return { text: `state: disconnected reason=${textOr(event.reason, '')}` };
    case 'state.parked':
      return { text: `state: parked cause=${textOr(event.cause, '')}` };
    default:
      return { text: `unknown control event type=${event?.type}` };
  }
}

function textOr(value: unknown, fallback: string) {
  return typeof value === 'string' ? value : fallback;
}

/** Longer lines are cut, so that a line that never ends doesn't fill the memory. */
const MAX_LINE_LENGTH = 16 * 1024;

/** Returns a function that takes the chunks of a stream and calls `onLine` for each line that isn't empty. */
export function makeLineReader(onLine: (line: string) => void): (chunk: Uint8Array) => void {
  const decoder = new TextDecoder();
  let tail = '';
  return (chunk) => {
    const lines = (tail + decoder.decode(chunk, { stream: true })).split('\n');
    tail = (lines.pop() ?? '').slice(0, MAX_LINE_LENGTH);
    for (const line of lines) if (line !== '') onLine(line.slice(0, MAX_LINE_LENGTH));
  };
}
