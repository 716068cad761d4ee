import type { JsonObject } from '../../server/fields';
import type { PlayedCall } from '../played-calls';

/** A call of a connected service's tool. */
export const ask = (tool: string, args: JsonObject, structured: JsonObject): PlayedCall => ({
  name: 'call_tool',
  input: { tool_name: `mcp_${tool}`, args },
  result: JSON.stringify(structured),
  metadata: { type: 'mcp_structured', tool: `mcp_${tool}`, structured },
});

/** One whose answer is only a text, as some services tell that something went wrong. */
export const askInVain = (tool: string, args: JsonObject, result: string): PlayedCall => ({
  name: 'call_tool',
  input: { tool_name: `mcp_${tool}`, args },
  result,
});

export const MINUTE = 60_000;
export const HOUR = 60 * MINUTE;
export const DAY = 24 * HOUR;

/** Gives the time so long before `now` as most services write it. */
export const timesBefore = (now: number) => (ms: number) => new Date(now - ms).toISOString();
