import { workspaceKeyForThread } from '@vorn/client-core/threads/thread-selectors';
import { useStore } from '../../store/app-store';
import { useVornStore } from '../../store/session/session-scope';
import { selectSidePanelOverview } from '../../store/side-panel/side-panel-slice';
import { useIsSeen } from '../use-is-seen';
import { useFoldKey } from '../use-side-panel-keys';
import { FolderArea } from './folder-area';
import { ListsArea } from './lists-area';
import { VerticalSplit } from './vertical-split';

/**
 * The panel's home, which shows while no tab does: the workspace's folder, and below it lists of all that its agents
 * have going.
 */
export function TerminalHomeView({ threadId }: { threadId: string }) {
  const isOpen = useIsSeen();
  const workspaceKey = useVornStore((state) => workspaceKeyForThread(state, threadId));
  const isFolded = useStore((state) => selectSidePanelOverview(state, threadId).bottomCollapsed);
  const fold = (bottomCollapsed: boolean) => useStore.getState().setSidePanelOverview(threadId, { bottomCollapsed });
  useFoldKey(() => fold(!isFolded), isOpen);
  return (
    <div role="tabpanel" aria-label="Overview" className="h-full">
      <VerticalSplit
        key={workspaceKey}
        top={<FolderArea threadId={threadId} />}
        bottom={<ListsArea threadId={threadId} />}
        collapsed={isFolded}
        onCollapse={() => fold(true)}
        onExpand={() => fold(false)}
      />
    </div>
  );
}
