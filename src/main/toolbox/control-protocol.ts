/**
 * The messages between the main process and the toolbox program, on its standard streams: a JSON object in each line.
 */

export const CONTROL_PROTOCOL_VERSION = 1;

export type ToolboxControlCommand =
  /** Connects, or connects again, with this address and token. */
  | { type: 'config.set'; gateway_url: string; token: string }
  /** Checks the connection now. Ends a "park". */
  | { type: 'kick'; reason: KickReason }
  /** Disconnects from the gateway until the next "kick". */
  | { type: 'park'; reason: 'suspend' };

export type KickReason = 'resume' | 'network_online';

/** Has an open type, since a newer program may send events that this version doesn't know. */
export type ToolboxControlEvent = { type: string } & Record<string, unknown>;

/** Returns null for a line that is no event. The program may print anything. */
export function parseControlEvent(line: string): ToolboxControlEvent | null {
  let value: unknown;
  try {
    value = JSON.parse(line);
  } catch {
    return null;
  }
  const isEvent = typeof value === 'object' && value !== null && 'type' in value && typeof value.type === 'string';
  return isEvent ? (value as ToolboxControlEvent) : null;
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
