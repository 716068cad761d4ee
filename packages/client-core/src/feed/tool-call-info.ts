import type { JobOutputDescriptor } from '@vorn/gateway-api/jobs';
import type { ToolTarget } from '@vorn/gateway-api/tool-call';
import type { ToolResultMetadata } from '@vorn/gateway-api/tool-result-metadata';

/** How a call ended. */
export type ToolOutcome = 'success' | 'error' | 'cancelled';

/** One tool call as the transcript shows it. A change makes a new record. */
export interface ToolCallInfo {
  name: string;
  toolUseId: string;
  args: Record<string, unknown>;
  status: 'pending' | 'running' | 'completed';
  result: string | null;
  isError: boolean;
  /** Null until the call has completed. */
  outcome: ToolOutcome | null;
  /** Where it runs; null until it is dispatched. */
  target: ToolTarget | null;
  /** The model that made the call. */
  modelId: string | null;
  /** Times as the gateway sent them. */
  dispatchedAt: string | null;
  completedAt: string | null;
  resultMetadata?: ToolResultMetadata;
  /** What the running call has written so far, in pieces. */
  outputChunks?: string[];

  // The next members are for a call that continues as a job. They are derived from the job, and not stored.
  isAsync?: true;
  /** How much of the job's output the gateway kept. */
  outputRecord?: JobOutputDescriptor | null;
  /** The command began within the agent's turn and went on in the background. */
  promoted?: boolean;
}
