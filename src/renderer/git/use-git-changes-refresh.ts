import type { GitTarget } from '@vorn/client-core/devices/git-slice';
import { useEffect, useMemo } from 'react';
import { useIsShown } from '../components/ui/kept-layers';
import { useStore } from '../store/app-store';
import { onSaveExpected } from '../store/files/editing/editor-sessions';
import { useRetryOnReturn } from '../store/gateway/reachability';
import { useSessionStore } from '../store/session/session-scope';
import { selectGitRefreshSeq } from '../store/side-panel/git-panel-slice';

/**
 * Reads the changes of the repositories while the caller is in view: at once, when a tool may have changed one, when
 * the user comes back from another program, when their edits have been saved, and after an outage of the gateway. A new
 * list of targets is read at once, so pass the same one while they stay.
 */
export const useGitChangesRefresh = (targets: readonly GitTarget[]) =>
  useGitRefresh(targets, 'refreshGitChanges', false);

/**
 * The same for the changes or commits of a repository on show. They are read after every tool: it may have worked below
 * its thread's folder, or in another work tree.
 */
export const useRepositoryRefresh = (target: GitTarget, read: Read) =>
  useGitRefresh(
    useMemo(() => [target], [target]),
    read,
    true,
  );

type Read = 'refreshGitChanges' | 'refreshGitLog';

function useGitRefresh(targets: readonly GitTarget[], read: Read, isAfterEveryTool: boolean) {
  const { getState } = useSessionStore();
  const isShown = useIsShown();
  useEffect(() => {
    if (!isShown) return;
    const refresh = (some: readonly GitTarget[]) => {
      for (const target of some) void getState()[read](target, { auto: true });
    };
    const refreshAll = () => refresh(targets);
    refreshAll();
    const stop = useStore.subscribe((state, before) => {
      if (state.gitRefreshSeqByTarget === before.gitRefreshSeqByTarget) return;
      const isTouched = (target: GitTarget) =>
        isAfterEveryTool || selectGitRefreshSeq(state, target) !== selectGitRefreshSeq(before, target);
      refresh(targets.filter(isTouched));
    });
    const stopSaves = onSaveExpected((isExpected) => !isExpected && refreshAll());
    addEventListener('focus', refreshAll);
    return () => {
      stop();
      stopSaves();
      removeEventListener('focus', refreshAll);
    };
  }, [targets, read, isAfterEveryTool, getState, isShown]);
  useRetryOnReturn(isShown, () => {
    for (const target of targets) void getState()[read](target, { auto: true });
  });
}
