import type { AppState } from '../app-state';
import { hasDraft } from '../files/drafts';
import type { SidePanelTabEntry } from '../side-panel/side-panel-content';
import type { SidePanelTabRecord, WorkspacePanelTabs } from '../side-panel/side-panel-slice';

/** Returns the side panels of the workspaces that still exist. */
export function prunedSidePanelState(
  { sidePanelTabsByWorkspace, sidePanelOverviewByWorkspace }: AppState,
  isLiveWorkspaceKey: (key: string) => boolean,
) {
  const ofLiveWorkspaces = <Value>(record: Readonly<Record<string, Value>>) =>
    Object.entries(record).filter(([key]) => isLiveWorkspaceKey(key));
  const panels = ofLiveWorkspaces(sidePanelTabsByWorkspace).map(([key, panel]) => [key, prunePanelWorkspace(panel)]);
  return {
    sidePanelTabsByWorkspace: Object.fromEntries(panels),
    sidePanelOverviewByWorkspace: Object.fromEntries(ofLiveWorkspaces(sidePanelOverviewByWorkspace)),
  };
}

/** Removes the tabs of new files whose text has gone with an earlier page. */
function prunePanelWorkspace(panel: WorkspacePanelTabs): WorkspacePanelTabs {
  const tabs = panel.tabs.filter(isLeft).map(prunePanelTab);
  const isActiveThere = tabs.some(({ id }) => id === panel.activeTabId);
  return { ...panel, tabs, activeTabId: isActiveThere ? panel.activeTabId : null };
}

function prunePanelTab({ back, forward, ...tab }: SidePanelTabRecord): SidePanelTabRecord {
  return {
    ...tab,
    ...(back && { back: back.filter(isLeft) }),
    ...(forward && { forward: forward.filter(isLeft) }),
  };
}

const isLeft = ({ content }: SidePanelTabEntry) => content.kind !== 'draft' || hasDraft(content.draftId);
