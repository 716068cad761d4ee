import { type GitTarget, selectGitLogForTarget } from '@vorn/client-core/devices/git-slice';
import type { GitLogCommit } from '@vorn/toolbox-protocol/operations/git-log-page';
import { useCallback, useMemo } from 'react';
import { LoadingBlank } from '../../components/ui/motion/loading-blank';
import { useStore } from '../../store/app-store';
import { useVornStore } from '../../store/session/session-scope';
import { CenterNote, UNREADABLE } from '../unreadable-repository';
import { useGitLogRefresh } from '../use-git-changes-refresh';
import { assignTipRoles, toGraphViewModels } from './commit-graph';
import { GitHistoryList } from './history-list';

const UNAVAILABLE_NOTES = {
  'git-unavailable': UNREADABLE.noGit,
  unsupported: "This device's Vorn version doesn't support commit history yet.",
  offline: UNREADABLE.offline,
};

interface GitHistoryBodyProps {
  /** The thread whose side panel shows the commits that are opened. */
  threadId: string;
  target: GitTarget;
}

/** Lists the commits of a repository. Fills its container, and scrolls in it. */
export function GitHistoryBody({ threadId, target: { deviceId, workdir } }: GitHistoryBodyProps) {
  const target = useMemo(() => ({ deviceId, workdir }), [deviceId, workdir]);
  useGitLogRefresh(useMemo(() => [target], [target]));
  const status = useVornStore((state) => selectGitLogForTarget(state, target));
  const loadMoreGitLog = useVornStore((state) => state.loadMoreGitLog);
  const log = status?.kind === 'ready' ? status.data : null;
  const viewModels = useMemo(() => log && toGraphViewModels(log.commits, assignTipRoles(log.tips)), [log]);
  const open = useCallback(
    ({ oid }: GitLogCommit) => {
      const content = { kind: 'gitCommit', deviceId, path: workdir, oid } as const;
      useStore.getState().openSidePanelTab(threadId, content, oid.slice(0, 7));
    },
    [threadId, deviceId, workdir],
  );

  if (!status) return <LoadingBlank />;
  switch (status.kind) {
    case 'not-a-repo':
      return <CenterNote>{UNREADABLE.noRepository}</CenterNote>;
    case 'unavailable':
      return <CenterNote>{UNAVAILABLE_NOTES[status.reason]}</CenterNote>;
    case 'error':
      return <CenterNote>Couldn't load history — refresh to try again.</CenterNote>;
    case 'ready':
      return (
        <div className="h-full overflow-y-auto">
          <GitHistoryList
            viewModels={viewModels ?? []}
            hasMore={status.data.nextCursor !== null}
            loadingMore={status.loadingMore}
            onOpen={open}
            onLoadMore={() => void loadMoreGitLog(target)}
          />
        </div>
      );
  }
}
