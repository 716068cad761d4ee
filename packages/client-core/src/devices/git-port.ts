import type { GitLogPageResult, GitWorkingTreeResult } from '@vorn/toolbox-protocol/git-results';

/** Reads repositories on the user's devices. */
export interface GitPort {
  workingTree(deviceId: string, input: { path: string; patchBudgetBytes?: number }): Promise<GitWorkingTreeResult>;
  logPage(deviceId: string, input: { path: string; limit?: number; cursor?: string }): Promise<GitLogPageResult>;
  /** "transient": the same read may succeed soon. */
  classifyFailure(error: unknown): 'offline' | 'unsupported' | 'transient';
}
