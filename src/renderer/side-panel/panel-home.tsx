import { basename } from '@vorn/gateway-api/paths';
import { useState } from 'react';
import { FileTreePane } from '../files/tree/file-tree-pane';
import { useWorkspaceGitTargets } from '../git/git-targets';
import { PathNavigator } from '../git/path-navigator';
import { useStore } from '../store/app-store';
import { deviceOrHere } from '../store/devices/this-machine';
import type { SidePanelContent } from '../store/side-panel/side-panel-content';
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
  const open = (content: SidePanelContent, label: string) =>
    useStore.getState().revealSidePanelTab(threadId, content, label);
  return (
    <div role="tabpanel" aria-label="Overview" className="absolute inset-0 flex flex-col">
      <Contained key={`${device} ${workdir}`}>
        <div className="border-line-faint h-band flex shrink-0 items-center border-b px-2">
          <PathNavigator
            threadId={threadId}
            path={workdir}
            deviceId={device}
            kind="directory"
            onNavigate={({ path, kind, deviceId: on }) =>
              open({ kind, path, ...(on !== null && { deviceId: on }) }, basename(path) || path)
            }
          />
        </div>
        <FileTreePane
          threadId={threadId}
          tabId="" // it has none
          rootPath={workdir}
          deviceId={device}
          showParent={false}
          onOpen={open}
        />
      </Contained>
    </div>
  );
}
