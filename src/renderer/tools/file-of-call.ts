import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';

const FILE_TARGET_KINDS = new Map<string, 'file' | 'directory'>([
  ['read_file', 'file'],
  ['delete_file', 'file'],
  ['copy_blob', 'file'],
  ['list_files', 'directory'],
  ['set_workdir', 'directory'],
  ['grep', 'directory'],
  ['search_files', 'directory'],
]);

/** Returns the file or folder that a file tool works on, so that it can be opened. */
export function deviceFileTarget({ name, args }: Pick<ToolCallInfo, 'name' | 'args'>) {
  const kind = FILE_TARGET_KINDS.get(name);
  const path = args.path ?? args.file_path ?? args.directory ?? (name === 'copy_blob' ? args.destination : null);
  return kind && typeof path === 'string' && path !== '' ? { path, kind } : null;
}
