import type { JsonObject } from '../../server/fields';
import type { PlayedCall } from '../played-calls';

/** Returns a call of a connected service's tool, with its answer. */
export const ask = (tool: string, args: JsonObject, structured: JsonObject): PlayedCall => ({
  name: 'call_tool',
  input: { tool_name: `mcp_${tool}`, args },
  result: JSON.stringify(structured),
  metadata: { type: 'mcp_structured', tool: `mcp_${tool}`, structured },
});

/** Returns a call whose answer is only text. Some services report errors like this. */
export const askInVain = (tool: string, args: JsonObject, result: string): PlayedCall => ({
  name: 'call_tool',
  input: { tool_name: `mcp_${tool}`, args },
  result,
});

export const MINUTE = 60_000;
export const HOUR = 60 * MINUTE;
export const DAY = 24 * HOUR;

/** Returns a function that gives the time `ms` before `now`, in the form that most services use. */
export const timesBefore = (now: number) => (ms: number) => new Date(now - ms).toISOString();
