import { isAbsolutePath } from '@vorn/gateway-api/paths';
import { DEVICE_READ_RETRY } from '@vorn/gateway-api/retry';
import type { z } from '@vorn/gateway-api/z';
import { callDevice } from './dispatch';
import { GitCommitInfoResultSchema } from './operations/git-commit-info';
import { GitDiffResultSchema } from './operations/git-diff';
import { GitLogPageResultSchema } from './operations/git-log-page';
import type { GitChangeKind } from './operations/git-shared';
import { GitShowFileResultSchema } from './operations/git-show-file';
import { GitStateResultSchema } from './operations/git-state';
import { GitWorkingTreeResultSchema } from './operations/git-working-tree';

// Repositories on any of the user's devices. Each `path` is a folder in the repository. The toolbox has defaults for
// what an input leaves out.

/** Null stands for this machine. */
type Device = string | null;

function read<Result>(
  deviceId: Device,
  operation: `git.${string}`,
  version: number,
  input: { path: string; [option: string]: unknown },
  schema: z.ZodType<Result>,
) {
  // With this, a repository of this machine can be read before its default folder is known.
  const localWorkdir = isAbsolutePath(input.path) ? input.path : undefined;
  return callDevice(deviceId, { operation, version, input, localWorkdir, retry: DEVICE_READ_RETRY }, schema);
}

function state(deviceId: Device, { path }: { path: string }) {
  return read(deviceId, 'git.state', 1, { path }, GitStateResultSchema);
}

interface PatchesInput {
  path: string;
  /** The limit for all patches together. 0 leaves them out. */
  patchBudgetBytes?: number;
  /** Only these files, by their paths from the repository's top. A renamed file needs its old and its new path. */
  paths?: string[];
}

function workingTree(deviceId: Device, { path, patchBudgetBytes, paths }: PatchesInput) {
  const input = { path, patch_budget_bytes: patchBudgetBytes, paths };
  return read(deviceId, 'git.working_tree', 1, input, GitWorkingTreeResultSchema);
}

interface LogPageInput {
  path: string;
  limit?: number;
  /** The `nextCursor` of the page before. */
  cursor?: string;
  /** The refs at which the log begins. */
  refs?: string[];
}

function logPage(deviceId: Device, { path, limit, cursor, refs }: LogPageInput) {
  return read(deviceId, 'git.log_page', 2, { path, limit, cursor, refs }, GitLogPageResultSchema);
}

interface DiffInput extends PatchesInput {
  to: string;
  /** The commit before `to` when absent. */
  from?: string;
}

function diff(deviceId: Device, { path, to, from, paths, patchBudgetBytes }: DiffInput) {
  const input = { path, to, from, paths, patch_budget_bytes: patchBudgetBytes };
  return read(deviceId, 'git.diff', 1, input, GitDiffResultSchema);
}

function commitInfo(deviceId: Device, { path, oids }: { path: string; oids: string[] }) {
  return read(deviceId, 'git.commit_info', 1, { path, oids }, GitCommitInfoResultSchema);
}

interface ShowFileInput {
  path: string;
  /** Each as of the commit `oid`, or of HEAD. */
  files: { file: string; oid?: string }[];
  contentBudgetBytes?: number;
}

function showFile(deviceId: Device, { path, files, contentBudgetBytes }: ShowFileInput) {
  const input = { path, files, content_budget_bytes: contentBudgetBytes };
  return read(deviceId, 'git.show_file', 1, input, GitShowFileResultSchema);
}

export const git = Object.freeze({ state, workingTree, logPage, diff, commitInfo, showFile });

type GitDisplayStatus = 'modified' | 'added' | 'untracked' | 'deleted' | 'renamed';

/** Returns the one status to show for a file that changed in the index, on the disk or in both. */
export function displayStatus(staged: GitChangeKind | null, unstaged: GitChangeKind | null): GitDisplayStatus {
  if (unstaged === 'untracked' || unstaged === 'deleted') return unstaged;
  const kinds = [staged, unstaged];
  if (kinds.includes('renamed') || kinds.includes('copied')) return 'renamed';
  if (kinds.includes('deleted')) return 'deleted';
  return kinds.includes('added') ? 'added' : 'modified';
}
