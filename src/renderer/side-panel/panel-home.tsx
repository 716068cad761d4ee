import { useState } from 'react';
import { FileTreePane } from '../files/tree/file-tree-pane';
import { useWorkspaceGitTargets } from '../git/git-targets';
import { useStore } from '../store/app-store';
import { deviceOrHere } from '../store/devices/this-machine';
import { Contained } from './tab-views';

/** Shows while no tab does: the folder in which the thread works. */
export function PanelHome({ threadId }: { threadId: string }) {
  const isOpen = useStore((state) => state.sidePanelOpen);
  const [isSeen, setIsSeen] = useState(isOpen);
  if (isOpen && !isSeen) setIsSeen(true);
  const [target] = useWorkspaceGitTargets(threadId);
  const { deviceId = null, workdir = '~' } = target ?? {};
  const device = deviceOrHere(deviceId);
  if (!isSeen) return null; // nobody needs the folder yet
  return (
    <div role="tabpanel" aria-label="Overview" className="absolute inset-0 flex flex-col">
      <Contained key={`${device} ${workdir}`}>
        <FileTreePane
          threadId={threadId}
          tabId="" // it has none
          rootPath={workdir}
          deviceId={device}
          showParent={false}
          onOpen={(content, label) => useStore.getState().revealSidePanelTab(threadId, content, label)}
        />
      </Contained>
    </div>
  );
}
