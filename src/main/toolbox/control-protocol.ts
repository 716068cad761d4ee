/** The lines that the main process and the toolbox program exchange on its standard streams: JSON, one object each. */

export const CONTROL_PROTOCOL_VERSION = 1;

export type ToolboxControlCommand =
  /** Connect, or connect anew, with this address and token. */
  | { type: 'config.set'; gateway_url: string; token: string }
  /** Check the connection now; ends a "park". */
  | { type: 'kick'; reason: KickReason }
  /** Leave the gateway until the next "kick". */
  | { type: 'park'; reason: 'suspend' };

export type KickReason = 'resume' | 'network_online';

/** A newer program may send types that this one does not know. */
export type ToolboxControlEvent = { type: string } & Record<string, unknown>;

/** Null for a line that is no event: the program may print anything. */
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

/** What a longer line has beyond this is dropped: a program that never ends a line must not fill the memory. */
const MAX_LINE_LENGTH = 16 * 1024;

/** Takes a stream's chunks as they come and gives its lines, without the empty ones. */
export function makeLineReader(onLine: (line: string) => void): (chunk: Uint8Array) => void {
  const decoder = new TextDecoder();
  let tail = '';
  return (chunk) => {
    const lines = (tail + decoder.decode(chunk, { stream: true })).split('\n');
    tail = (lines.pop() ?? '').slice(0, MAX_LINE_LENGTH);
    for (const line of lines) if (line !== '') onLine(line.slice(0, MAX_LINE_LENGTH));
  };
}
