import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import { callArgs } from './connector-calls';
import { firstText } from './first-text';

/** The shell command that a call runs as a job. */
export const jobCommand = (call: Pick<ToolCallInfo, 'args'>) => firstText(callArgs(call).command);
