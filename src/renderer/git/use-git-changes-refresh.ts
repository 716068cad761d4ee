import type { GitTarget } from '@vorn/client-core/devices/git-slice';
import { useEffect } from 'react';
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
export const useGitChangesRefresh = (targets: readonly GitTarget[]) => useGitRefresh(targets, 'refreshGitChanges');

/** Like `useGitChangesRefresh`, for the commits. */
export const useGitLogRefresh = (targets: readonly GitTarget[]) => useGitRefresh(targets, 'refreshGitLog');

function useGitRefresh(targets: readonly GitTarget[], read: 'refreshGitChanges' | 'refreshGitLog') {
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
      refresh(targets.filter((target) => selectGitRefreshSeq(state, target) !== selectGitRefreshSeq(before, target)));
    });
    const stopSaves = onSaveExpected((isExpected) => !isExpected && refreshAll());
    addEventListener('focus', refreshAll);
    return () => {
      stop();
      stopSaves();
      removeEventListener('focus', refreshAll);
    };
  }, [targets, read, getState, isShown]);
  useRetryOnReturn(isShown, () => {
    for (const target of targets) void getState()[read](target, { auto: true });
  });
}
