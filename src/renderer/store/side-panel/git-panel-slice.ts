import { type GitTarget, gitTargetKey } from '@vorn/client-core/devices/git-slice';
import type { AppSlice } from '../app-state';
import { withoutKey } from '../collections';

export interface GitPanelSlice {
  /** The files whose changes are unfolded, by repository. */
  gitOpenDiffsByTarget: Readonly<Record<string, Readonly<Record<string, true>>>>;
  /**
   * Lists of repositories load again whenever their numbers grow. Each new record says that an agent may have changed
   * files, wherever they are: what is on show then loads again.
   */
  gitRefreshSeqByTarget: Readonly<Record<string, number>>;
  toggleGitDiffOpen(targetKey: string, fileKey: string): void;
  bumpGitRefresh(targetKeys: readonly string[]): void;
}

export const gitPanelSessionDefaults = () => ({ gitOpenDiffsByTarget: {}, gitRefreshSeqByTarget: {} });

export const createGitPanelSlice: AppSlice<GitPanelSlice> = (set) => ({
  ...gitPanelSessionDefaults(),
  toggleGitDiffOpen: (targetKey, fileKey) =>
    set(({ gitOpenDiffsByTarget: byTarget }) => {
      const open = byTarget[targetKey] ?? {};
      const toggled = Object.hasOwn(open, fileKey) ? withoutKey(open, fileKey) : { ...open, [fileKey]: true as const };
      return { gitOpenDiffsByTarget: { ...byTarget, [targetKey]: toggled } };
    }),
  bumpGitRefresh: (targetKeys) =>
    set(({ gitRefreshSeqByTarget: seqs }) => ({
      gitRefreshSeqByTarget: { ...seqs, ...Object.fromEntries(targetKeys.map((key) => [key, (seqs[key] ?? 0) + 1])) },
    })),
});

export function selectGitRefreshSeq({ gitRefreshSeqByTarget }: GitPanelSlice, target: GitTarget): number {
  return gitRefreshSeqByTarget[gitTargetKey(target)] ?? 0;
}
