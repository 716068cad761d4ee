import { FileTreePane } from '../files/tree/file-tree-pane';
import { useWorkspaceGitTargets } from '../git/git-targets';
import { useStore } from '../store/app-store';
import { deviceOrHere } from '../store/devices/this-machine';

/** Shows while no tab does: the folder in which the thread works. */
export function PanelHome({ threadId }: { threadId: string }) {
  const [target] = useWorkspaceGitTargets(threadId);
  const { deviceId = null, workdir = '~' } = target ?? {};
  const device = deviceOrHere(deviceId);
  return (
    <div role="tabpanel" aria-label="Overview" className="absolute inset-0 overflow-auto">
      <FileTreePane
        key={`${device} ${workdir}`}
        threadId={threadId}
        tabId=""
        rootPath={workdir}
        deviceId={device}
        showParent={false}
        onOpen={(content, label) => useStore.getState().revealSidePanelTab(threadId, content, label)}
      />
    </div>
  );
}
