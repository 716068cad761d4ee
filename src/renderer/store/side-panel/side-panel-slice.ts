import type { AppSlice } from '../app-state';
import type { SidePanelContent } from './side-panel-content';

export interface SidePanelTabEntry {
  content: SidePanelContent;
  label: string;
}

export interface SidePanelTabRecord extends SidePanelTabEntry {
  id: string;
  /** What the tab showed before, and before it went back; the latest last. */
  back?: readonly SidePanelTabEntry[];
  forward?: readonly SidePanelTabEntry[];
}

/** The panel of one workspace. */
export interface WorkspacePanelTabs {
  tabs: readonly SidePanelTabRecord[];
  /** Null: the overview shows. */
  activeTabId: string | null;
  nextSeq: number;
  /** Whether the overview has its place on the tab bar. Absent in older records: it has. */
  overviewOpen?: boolean;
}

export interface TreeRoot {
  /** Null for this machine. */
  deviceId: string | null;
  path: string;
}

export interface OverviewView {
  topView: 'files' | 'changes' | 'history';
  bottomView: 'threads' | 'jobs' | 'automations' | 'attachments' | 'links' | 'debug';
  bottomCollapsed: boolean;
  /** The repository whose folder the tree follows; null for the first one. */
  treeTargetKey: string | null;
  /** Null: that repository's folder. */
  treeRoot: TreeRoot | null;
  treeBack: readonly TreeRoot[];
  treeForward: readonly TreeRoot[];
  treeRootByDevice: Readonly<Record<string, string>>;
}

/** Open, expanded and width are the window's; tabs and overview belong to the thread's workspace. */
export interface SidePanelSlice {
  sidePanelOpen: boolean;
  /** Of the width beside the left sidebar. */
  sidePanelWidthFraction: number;
  /** The panel also covers the conversation. */
  sidePanelExpanded: boolean;
  sidePanelResizing: boolean;
  sidePanelTabsByWorkspace: Readonly<Record<string, WorkspacePanelTabs>>;
  sidePanelOverviewByWorkspace: Readonly<Record<string, OverviewView>>;
  /** Open files with edits that are not saved. */
  unsavedFileKeys: Readonly<Record<string, true>>;
  /** Those whose edits could not be merged with a newer version of the file. */
  conflictedFileKeys: Readonly<Record<string, true>>;

  setSidePanelOpen(threadId: string, open: boolean): void;
  toggleSidePanelOpen(threadId: string): void;
  setSidePanelExpanded(threadId: string, expanded: boolean): void;
  setSidePanelWidth(threadId: string, px: number): void;
  setSidePanelResizing(resizing: boolean): void;
  setFileUnsaved(key: string, unsaved: boolean): void;
  setFileConflicted(key: string, conflicted: boolean): void;

  /** Answers the tab's id; one that shows the same thing is used again. */
  openSidePanelTab(
    threadId: string,
    content: SidePanelContent,
    label: string,
    options?: { background?: boolean },
  ): string;
  /** Also opens the panel. */
  revealSidePanelTab(threadId: string, content: SidePanelContent, label: string): string;
  navigateSidePanelTab(threadId: string, tabId: string, content: SidePanelContent, label: string): void;
  /** Without an entry in the tab's history. */
  replaceSidePanelTab(threadId: string, tabId: string, content: SidePanelContent, label: string): void;
  sidePanelTabHistoryStep(threadId: string, tabId: string, direction: 'back' | 'forward'): void;
  selectSidePanelTab(threadId: string, tabId: string): void;
  closeSidePanelTab(threadId: string, tabId: string): void;
  reorderSidePanelTabs(threadId: string, fromTabId: string, toTabId: string): void;
  goSidePanelHome(threadId: string): void;
  closeSidePanelOverview(threadId: string): void;
  openSidePanelJobs(threadId: string): void;
  openSidePanelAutomations(threadId: string): void;
  setSidePanelOverview(threadId: string, patch: Partial<OverviewView>): void;
}

export const SIDE_PANEL_DEFAULT_VIEWPORT_FRACTION = 1 / 3;

export const sidePanelSessionDefaults = () => ({
  sidePanelExpanded: false,
  sidePanelTabsByWorkspace: {},
  sidePanelOverviewByWorkspace: {},
  unsavedFileKeys: {},
  conflictedFileKeys: {},
});

const later = () => {
  throw new Error('not there yet');
};

export const createSidePanelSlice: AppSlice<SidePanelSlice> = () => ({
  ...sidePanelSessionDefaults(),
  sidePanelOpen: false,
  sidePanelWidthFraction: SIDE_PANEL_DEFAULT_VIEWPORT_FRACTION,
  sidePanelResizing: false,
  setSidePanelOpen: later,
  toggleSidePanelOpen: later,
  setSidePanelExpanded: later,
  setSidePanelWidth: later,
  setSidePanelResizing: later,
  setFileUnsaved: later,
  setFileConflicted: later,
  openSidePanelTab: later,
  revealSidePanelTab: later,
  navigateSidePanelTab: later,
  replaceSidePanelTab: later,
  sidePanelTabHistoryStep: later,
  selectSidePanelTab: later,
  closeSidePanelTab: later,
  reorderSidePanelTabs: later,
  goSidePanelHome: later,
  closeSidePanelOverview: later,
  openSidePanelJobs: later,
  openSidePanelAutomations: later,
  setSidePanelOverview: later,
});
