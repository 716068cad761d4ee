import type { GitLogPageResult } from '@vorn/toolbox-protocol/operations/git-log-page';
import type { GitWorkingTreeResult } from '@vorn/toolbox-protocol/operations/git-working-tree';

/** Reads repositories on the user's devices. */
export interface GitPort {
  workingTree(deviceId: string, input: { path: string; patchBudgetBytes?: number }): Promise<GitWorkingTreeResult>;
  logPage(deviceId: string, input: { path: string; limit?: number; cursor?: string }): Promise<GitLogPageResult>;
  /** "transient": the same read may succeed soon. */
  classifyFailure(error: unknown): 'offline' | 'unsupported' | 'transient';
}
