import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import { callArgs } from './connector-calls';
import { firstText } from './first-text';

/** Calls that start or stop work outside the agent's turn. They show as markers. */
export const ACTION_MARKER_TOOLS: ReadonlySet<string> = new Set([
  'schedule',
  'schedule_job',
  'cancel_trigger',
  'spawn_job',
  'cancel_job',
]);

export const isActionMarkerCall = ({ name }: Pick<ToolCallInfo, 'name'>) => ACTION_MARKER_TOOLS.has(name);

/** The shell command that a call runs as a job. */
export const jobCommand = (call: Pick<ToolCallInfo, 'args'>) => firstText(callArgs(call).command);
