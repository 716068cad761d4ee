import type { ToolCallInfo } from './tool-call-info';

const WORKTREE_WRITING_TOOLS: ReadonlySet<string> = new Set([
  'bash',
  'write_file',
  'edit_file',
  'delete_file',
  'copy_file',
  'copy_blob',
]);

/** The device on which a call left its mark; null for a call that ran in the gateway. */
export function toolDeviceId({ target }: Pick<ToolCallInfo, 'target'>): string | null {
  if (target?.type === 'single') return target.device_id;
  return target?.type === 'transfer' ? target.destination_device_id : null;
}

export function touchesGitState(call: Pick<ToolCallInfo, 'name' | 'target'>): boolean {
  return WORKTREE_WRITING_TOOLS.has(call.name) && toolDeviceId(call) !== null;
}

/** The file that a call wrote or deleted, if it names one. */
export function fileToolPath({ name, args }: Pick<ToolCallInfo, 'name' | 'args'>): string | null {
  const path = writtenPath(name, args);
  return typeof path === 'string' ? path : null;
}

function writtenPath(tool: string, args: ToolCallInfo['args']): unknown {
  switch (tool) {
    case 'edit_file':
    case 'write_file':
    case 'delete_file':
      return args.path ?? args.file_path;
    case 'copy_file':
      return args.destination;
    default:
      return null;
  }
}
