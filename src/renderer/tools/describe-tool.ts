import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import { isToolError, isToolRunning } from '@vorn/client-core/feed/tool-call-state';
import { isMemoryVfsPath } from '@vorn/gateway-api/memory-notes';
import { IMPORTANT_TOOL_DESCRIPTORS } from './important-tools';
import {
  fallbackMinorDescriptor,
  MEMORY_VFS_TOOL_DESCRIPTORS,
  MINOR_TOOL_DESCRIPTORS,
  THREAD_VFS_TOOL_DESCRIPTORS,
} from './minor-tools';
import { isThreadVfsPath } from './thread-history-paths';
import type { ToolDescriptor } from './tool-descriptor';

const TERMINAL_TOOLS: ReadonlySet<string> = new Set(['bash', 'execute_command']);
const SEARCH_TOOLS: ReadonlySet<string> = new Set(['grep', 'search_files']);

export function describe(toolName: string): ToolDescriptor {
  return (
    IMPORTANT_TOOL_DESCRIPTORS.get(toolName) ??
    MINOR_TOOL_DESCRIPTORS.get(toolName) ??
    fallbackMinorDescriptor(toolName)
  );
}

/** Returns the words for a call. A file tool has other words when it works on notes or threads. */
export function describeCall({ name, args: { path } }: Pick<ToolCallInfo, 'name' | 'args'>): ToolDescriptor {
  const special = isMemoryVfsPath(path)
    ? MEMORY_VFS_TOOL_DESCRIPTORS.get(name)
    : isThreadVfsPath(path) && THREAD_VFS_TOOL_DESCRIPTORS.get(name);
  return special || describe(name);
}

/** Returns what a call does or has done. One that failed or was cancelled has not done it. */
export function phraseFor(call: ToolCallInfo, category: ToolDescriptor['category']): string {
  if (isToolRunning(call)) return category(true);
  if (call.outcome === 'cancelled') return `${category(true)} cancelled`;
  return call.isError ? `${category(true)} failed` : category(false);
}

export const isTerminalCall = ({ name }: Pick<ToolCallInfo, 'name'>) => TERMINAL_TOOLS.has(name);

/** Whether a call searches files for a text. */
export const isSearchCall = ({ name }: Pick<ToolCallInfo, 'name'>) => SEARCH_TOOLS.has(name);

/** Whether a call has failed. A cancelled call has not. */
export const isFailure = (call: ToolCallInfo) => isToolError(call) && call.outcome !== 'cancelled';
