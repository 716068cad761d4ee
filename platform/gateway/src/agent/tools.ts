import type { JsonObject } from '../frame/fields';
import type { OperationRequest } from '../resources/toolbox';

export interface ToolAnswer {
  text: string;
  failed: boolean;
}

/** A tool that runs on a device: the operation behind it, and what the agent reads in the result. */
interface Tool {
  request(args: JsonObject): OperationRequest;
  read(result: JsonObject): ToolAnswer;
}

const listFiles: Tool = {
  request: (args) => ({ operation: 'fs.list', version: 2, input: { recursive: false, max_entries: 200, ...args } }),
  read({ variant, entries }) {
    if (variant !== 'entries') return { text: `The folder can't be listed (${variant}).`, failed: true };
    const lines = (entries as { path: string; file_type: string | null }[]).map(
      ({ path, file_type }) => path + (file_type === 'directory' ? '/' : ''),
    );
    return { text: lines.join('\n'), failed: false };
  },
};

/** By the names that a transcript shows. */
export const tools = { list_files: listFiles };

export type ToolName = keyof typeof tools;
export const isToolName = (name: string): name is ToolName => Object.hasOwn(tools, name);
