/*
 * Shows one folder of a thread's workspace under a band with history steps, a refresh button, a
 * path and a switch of views. The folder on show is the one the user went to, or else one derived
 * from the thread's git targets. The band's actions turn the stored overview into a patch with the
 * functions of the folder history and write it back, and the new root comes down again through the
 * store. The same root, seen as a place of a repository, feeds the views of changes and history.
 */
import { type GitTarget, gitTargetKey } from '@vorn/client-core/devices/git-slice';
import { isSameData } from '@vorn/client-core/store/same-data';
import { basename } from '@vorn/gateway-api/paths';
import { memo, type RefObject, useMemo, useRef, useState } from 'react';
import { Contained } from '../../components/ui/error-boundary';
import { LoadingBlank } from '../../components/ui/motion/loading-blank';
import { PathNavigator } from '../../files/paths/path-navigator';
import { RefreshButton } from '../../files/refresh-button';
import { StepButtons } from '../../files/step-buttons';
import { FileTreePane } from '../../files/tree/file-tree-pane';
import { useGitTargetsForThread, useWorkspaceGitTargets } from '../../git/git-targets';
import { useGitChangesRefresh } from '../../git/use-git-changes-refresh';
import { useHasWriter } from '../../keys/use-has-writer';
import { useStore } from '../../store/app-store';
import { deviceOrHere } from '../../store/devices/this-machine';
import { fileStore } from '../../store/files/file-store';
import { fileRef } from '../../store/files/resource-ref';
import { useVornStore } from '../../store/session/session-scope';
import type { SidePanelContent } from '../../store/side-panel/side-panel-content';
import { type OverviewView, selectSidePanelOverview, type TreeRoot } from '../../store/side-panel/side-panel-slice';
import { FolderViewSwitch, FolderViews, NO_WORKDIR, refreshRepository } from '../files/folder-views';
import { useNewsFromAfar } from '../files/use-news-from-afar';
import { useIsSeen } from '../use-is-seen';
import { navigateTreeRoot, stepTreeRoot } from './folder-history';

/**
 * A constant, so that the hook which takes it gets the same array on each render while the panel
 * is out of sight.
 */
const NONE: readonly GitTarget[] = [];

/** Shows a folder of the workspace: its files, or the changes or history of its repository. */
export const FolderArea = memo(function FolderArea({ threadId }: { threadId: string }) {
  const view = useOverview(threadId, 'topView');
  const hasBack = useOverview(threadId, 'treeBack').length > 0;
  const hasForward = useOverview(threadId, 'treeForward').length > 0;
  // Wraps the views, so that the root's hook can tell whether somebody writes inside them. The
  // band above is outside it.
  const body = useRef<HTMLDivElement>(null);
  const root = useShownRoot(threadId, body);
  const target = useRepositoryAt(root);
  // Gets null as the device unless the files are on show and the root names a device, so a root
  // without a device id passes null too.
  useNewsFromAfar(view === 'files' && root ? root.deviceId : null, root?.path ?? '');

  const { openSidePanelTab, setSidePanelOverview } = useStore.getState();
  // Reads the overview when the action happens, not when the band was rendered, so that quick
  // steps build on each other's history. A null patch means that there is nowhere to go, and
  // nothing is written.
  const change = (changeOf: (overview: OverviewView) => Partial<OverviewView> | null) => {
    const patch = changeOf(selectSidePanelOverview(useStore.getState(), threadId));
    if (patch) setSidePanelOverview(threadId, patch);
  };
  const open = (content: SidePanelContent, label: string) => void openSidePanelTab(threadId, content, label);
  return (
    <div className="flex h-full flex-col">
      <div
        data-path-header=""
        className="border-line-faint h-band @container flex shrink-0 items-center gap-0.5 border-b px-2"
      >
        <StepButtons
          hasBack={hasBack}
          hasForward={hasForward}
          onStep={(direction) => change((overview) => stepTreeRoot(overview, root, direction))}
        />
        <RefreshButton
          label="Refresh"
          disabled={view === 'files' ? !root : !target}
          onRefresh={() => {
            // Changes and history come from the repository, so these views refresh that and leave
            // the files alone.
            if (view !== 'files' && target) return refreshRepository(view, target);
            // Includes the subtree, since unfolded folders below the root would otherwise keep
            // their old contents.
            if (root) fileStore().invalidate(fileRef(root.deviceId, root.path), { subtree: true });
          }}
        />
        {root ? (
          <PathNavigator
            threadId={threadId}
            path={root.path}
            deviceId={root.deviceId}
            kind="directory"
            onNavigate={({ kind, path, deviceId }) =>
              kind === 'directory'
                ? change((overview) => navigateTreeRoot(overview, root, { deviceId, path }))
                : open({ kind, path, ...(deviceId !== null && { deviceId }) }, basename(path) || path)
            }
          />
        ) : (
          <span className="grow" />
        )}
        <FolderViewSwitch view={view} onSwitch={(topView) => setSidePanelOverview(threadId, { topView })} />
      </div>
      <div ref={body} className="contents">
        <Contained key={root ? `${root.deviceId} ${root.path}` : ''}>
          <FolderViews threadId={threadId} view={view} target={target}>
            {root ? (
              <FileTreePane
                threadId={threadId}
                tabId="" // it has none
                rootPath={root.path}
                deviceId={root.deviceId}
                showParent={false}
                onOpen={open}
              />
            ) : (
              <NoFolder />
            )}
          </FolderViews>
        </Contained>
      </div>
    </div>
  );
});

/**
 * Returns the folder that the user went to, or else the one in which the thread works. While somebody writes in the
 * latter, it stays the same, even if the thread works elsewhere by now.
 */
function useShownRoot(threadId: string, body: RefObject<HTMLElement | null>): TreeRoot | null {
  const chosen = useOverview(threadId, 'treeRoot');
  // Carries the thread's id, because a folder kept for one thread mustn't be taken for that of
  // another.
  const now = { threadId, root: useThreadRoot(threadId) };
  const [shown, setShown] = useState(now);
  // The second argument is false in the render right after a switch of threads, while `shown`
  // still belongs to the former one.
  const isKept = useHasWriter(body, shown.threadId === threadId);
  // Compares by content, since `now` is a new object on each render and setting it each time would
  // never settle.
  if (!isKept && !isSameData(now, shown)) setShown(now);
  // Say the thread moves from /a to /b. While somebody writes, /a is returned; once they have
  // finished, /b is returned in that same render, without waiting for the state. A folder that the
  // user chose comes before both.
  return chosen ?? (isKept ? shown : now).root;
}

function useOverview<Key extends keyof OverviewView>(threadId: string, key: Key): OverviewView[Key] {
  return useStore((state) => selectSidePanelOverview(state, threadId)[key]);
}

/**
 * Picks the target whose key is stored in the overview. If there is none, or it is no longer among
 * the workspace's targets, the usual one applies: the workspace's first when tabs are shared by
 * the workspace, otherwise the thread's own first, with the workspace's first as the last resort.
 * Null means that there is no target at all.
 */
function useThreadRoot(threadId: string): TreeRoot | null {
  const targetKey = useOverview(threadId, 'treeTargetKey');
  const [own] = useGitTargetsForThread(threadId);
  const shared = useWorkspaceGitTargets(threadId);
  // Hooks can't be called conditionally, so an empty list stands for not refreshing while the
  // panel is out of sight.
  useGitChangesRefresh(useIsSeen() ? shared : NONE);
  const isShared = useStore((state) => state.workspaceScopedTabs);
  const usual = isShared ? shared[0] : (own ?? shared[0]);
  const target = shared.find((one) => gitTargetKey(one) === targetKey) ?? usual;
  return target ? { deviceId: deviceOrHere(target.deviceId), path: target.workdir } : null;
}

/**
 * Returns the folder as the place of a repository. Null while the folder is on this machine and the machine has no id.
 */
function useRepositoryAt(root: TreeRoot | null): GitTarget | null {
  const here = useVornStore((state) => state.currentDeviceId);
  // A root without a device id is on this machine, whose id is filled in here because a git target
  // needs one.
  const deviceId = root && (root.deviceId ?? here);
  const workdir = root?.path;
  // Depends on the two strings rather than on `root`, which may be a new object with the same
  // contents. The target then stays the same object too.
  return useMemo(() => (deviceId && workdir ? { deviceId, workdir } : null), [deviceId, workdir]);
}

/** Until the devices are known, it isn't known either where the workspace works. */
function NoFolder() {
  // An empty list of devices is a reason to wait only until reading it has failed; without the
  // second condition, the loading state would stay after a failure.
  const isWaiting = useVornStore(({ devices, failedLists }) => devices.length === 0 && !failedLists.has('devices'));
  return isWaiting ? <LoadingBlank /> : NO_WORKDIR;
}
