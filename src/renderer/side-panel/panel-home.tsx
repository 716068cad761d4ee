import { basename } from '@vorn/gateway-api/paths';
import { useState } from 'react';
import { FolderViewSwitch, FolderViews, refreshRepository } from '../files/folder-views';
import { RefreshButton } from '../files/refresh-button';
import { FileTreePane } from '../files/tree/file-tree-pane';
import { useGitTargetsForThread, useWorkspaceGitTargets } from '../git/git-targets';
import { PathNavigator } from '../git/path-navigator';
import { useStore } from '../store/app-store';
import { deviceOrHere } from '../store/devices/this-machine';
import { fileStore } from '../store/files/file-store';
import { fileRef } from '../store/files/resource-ref';
import type { SidePanelContent } from '../store/side-panel/side-panel-content';
import { selectSidePanelOverview } from '../store/side-panel/side-panel-slice';
import { Contained } from './tab-views';

/** Shows while no tab does: the folder in which the thread works. */
export function PanelHome({ threadId, isActive }: { threadId: string; isActive: boolean }) {
  const isOpen = useStore((state) => state.sidePanelOpen && isActive);
  const [isSeen, setIsSeen] = useState(isOpen);
  if (isOpen && !isSeen) setIsSeen(true);
  const [own] = useGitTargetsForThread(threadId);
  const [shared] = useWorkspaceGitTargets(threadId);
  const target = useStore((state) => (state.workspaceScopedTabs ? shared : (own ?? shared))) ?? null;
  const view = useStore((state) => selectSidePanelOverview(state, threadId).topView);
  const { deviceId = null, workdir = '~' } = target ?? {};
  const device = deviceOrHere(deviceId);
  if (!isSeen) return null; // nobody needs the folder yet
  const open = (content: SidePanelContent, label: string) =>
    useStore.getState().revealSidePanelTab(threadId, content, label);
  return (
    <div role="tabpanel" aria-label="Overview" className="flex h-full flex-col">
      <Contained key={`${device} ${workdir}`}>
        <div className="border-line-faint h-band flex shrink-0 items-center gap-0.5 border-b px-2">
          <RefreshButton
            label="Refresh"
            onRefresh={() =>
              target && view !== 'files'
                ? refreshRepository(view, target)
                : fileStore().invalidate(fileRef(device, workdir), { subtree: true })
            }
          />
          <PathNavigator
            threadId={threadId}
            path={workdir}
            deviceId={device}
            kind="directory"
            onNavigate={({ path, kind, deviceId: on }) =>
              open({ kind, path, ...(on !== null && { deviceId: on }) }, basename(path) || path)
            }
          />
          <FolderViewSwitch
            view={view}
            onSwitch={(topView) => useStore.getState().setSidePanelOverview(threadId, { topView })}
          />
        </div>
        <FolderViews threadId={threadId} view={view} target={target}>
          <FileTreePane
            threadId={threadId}
            tabId="" // it has none
            rootPath={workdir}
            deviceId={device}
            showParent={false}
            onOpen={open}
          />
        </FolderViews>
      </Contained>
    </div>
  );
}
