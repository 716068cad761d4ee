/*
 * Holds the side panel's state for the window and the actions that change it. Actions take a
 * thread id, which `panelKey` turns into the key of its workspace; tabs and overview are stored
 * under that key, while open, expanded and width exist once. Tab changes go through `patchTabs`,
 * except for moved files, which are followed in all workspaces at once. Records are replaced and
 * not mutated, and unchanged ones keep their identity, on which the cached views of
 * `selectSidePanelForThread` depend.
 */
import { areSame } from '@vorn/client-core/store/are-same';
import { isSameData } from '@vorn/client-core/store/same-data';
import { workspaceKeyForThread } from '@vorn/client-core/threads/thread-selectors';
import { shallow } from 'zustand/vanilla/shallow';
import type { AppSlice, AppState } from '../app-state';
import { droppedOnto, withoutKey } from '../collections';
import { deviceOrHere } from '../devices/this-machine';
import type { Move } from '../files/resource-ref';
import { vornStore } from '../session/running-session';
import { entryAfter, type SidePanelContent, type SidePanelTabEntry, showsSame } from './side-panel-content';
import { fractionFromPx, SIDE_PANEL_DEFAULT_VIEWPORT_FRACTION } from './side-panel-width';

export interface SidePanelTabRecord extends SidePanelTabEntry {
  id: string;
  /** The pages to which Back and Forward lead, the nearest last. */
  back?: readonly SidePanelTabEntry[];
  forward?: readonly SidePanelTabEntry[];
}

/** The panel of one workspace. */
export interface WorkspacePanelTabs {
  tabs: readonly SidePanelTabRecord[];
  /** Null while the overview is shown. */
  activeTabId: string | null;
  /**
   * The number for the next tab's id. It rises with each new tab and does not fall when one
   * closes.
   */
  nextSeq: number;
  /** Whether the overview has a tab. Absent in older records, where it has one. */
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
  /** The repository whose folder the tree shows. Null for the first one. */
  treeTargetKey: string | null;
  /** The folder that the tree shows instead, or null. */
  treeRoot: TreeRoot | null;
  treeBack: readonly TreeRoot[];
  treeForward: readonly TreeRoot[];
  treeRootByDevice: Readonly<Record<string, string>>;
}

/** Each window has one width, and one state of open and expanded. Tabs and overview belong to the thread's workspace. */
export interface SidePanelSlice {
  /**
   * Closing the panel also ends `sidePanelExpanded`.
   */
  sidePanelOpen: boolean;
  /** The panel's share of the width beside the left sidebar. */
  sidePanelWidthFraction: number;
  /** Whether the panel also covers the conversation. */
  sidePanelExpanded: boolean;
  sidePanelResizing: boolean;
  sidePanelTabsByWorkspace: Readonly<Record<string, WorkspacePanelTabs>>;
  sidePanelOverviewByWorkspace: Readonly<Record<string, OverviewView>>;
  /** Open files with edits that are not saved. */
  unsavedFileKeys: Readonly<Record<string, true>>;
  /** Open files with edits that are in conflict with a newer version of the file. */
  conflictedFileKeys: Readonly<Record<string, true>>;

  setSidePanelOpen(threadId: string, open: boolean): void;
  setSidePanelExpanded(threadId: string, expanded: boolean): void;
  setSidePanelWidth(threadId: string, px: number): void;
  setSidePanelResizing(resizing: boolean): void;
  setFileUnsaved(key: string, unsaved: boolean): void;
  setFileConflicted(key: string, conflicted: boolean): void;

  /** Opens a tab and returns its id. If a tab shows the same thing already, that one is used. */
  openSidePanelTab(
    threadId: string,
    content: SidePanelContent,
    label: string,
    options?: { background?: boolean },
  ): string;
  /** Opens a tab, and the panel. */
  revealSidePanelTab(threadId: string, content: SidePanelContent, label: string): string;
  /**
   * Shows something else in the tab. What it showed goes to the end of `back`, and `forward` is
   * emptied.
   */
  navigateSidePanelTab(threadId: string, tabId: string, content: SidePanelContent, label: string): void;
  /** Like `navigateSidePanelTab`, but adds nothing to the tab's history. */
  replaceSidePanelTab(threadId: string, tabId: string, content: SidePanelContent, label: string): void;
  /**
   * Does nothing if the tab has no page in that direction.
   */
  sidePanelTabHistoryStep(threadId: string, tabId: string, direction: 'back' | 'forward'): void;
  /** Lets the tabs of all workspaces, and their histories, follow a file or folder that was moved. */
  followMoveInSidePanels(move: Move): void;
  selectSidePanelTab(threadId: string, tabId: string): void;
  /**
   * If the tab was active, its left neighbour becomes active, or the new first tab if it had none.
   */
  closeSidePanelTab(threadId: string, tabId: string): void;
  reorderSidePanelTabs(threadId: string, fromTabId: string, toTabId: string): void;
  goSidePanelHome(threadId: string): void;
  /**
   * Without tabs, this closes the panel instead, since nothing else could be shown.
   */
  closeSidePanelOverview(threadId: string): void;
  openSidePanelJobs(threadId: string): void;
  openSidePanelAutomations(threadId: string): void;
  setSidePanelOverview(threadId: string, patch: Partial<OverviewView>): void;
}

/**
 * Also stands in for the record of a workspace that has none, and is then the key in
 * `latestViews`. It must stay one and the same object for that.
 */
const DEFAULT_WORKSPACE_TABS: Required<WorkspacePanelTabs> = Object.freeze({
  tabs: [],
  activeTabId: null,
  nextSeq: 1,
  overviewOpen: true,
});

/**
 * The part of the overview that closing it resets. The chosen views are not in here, so they
 * survive.
 */
const DEFAULT_TREE = { treeTargetKey: null, treeRoot: null, treeBack: [], treeForward: [], treeRootByDevice: {} };

export const DEFAULT_OVERVIEW_VIEW: OverviewView = Object.freeze({
  topView: 'files',
  bottomView: 'threads',
  bottomCollapsed: false,
  ...DEFAULT_TREE,
});

/**
 * A function, so that each call gives new objects. Open, width and resizing are not among these
 * defaults; the slice sets them itself.
 */
export const sidePanelSessionDefaults = () => ({
  sidePanelExpanded: false,
  sidePanelTabsByWorkspace: {},
  sidePanelOverviewByWorkspace: {},
  unsavedFileKeys: {},
  conflictedFileKeys: {},
});

/**
 * Threads of one workspace get the same key, which is how they share a panel. The workspace is
 * looked up in the session's store, not in the app's.
 */
const panelKey = (threadId: string) => workspaceKeyForThread(vornStore().getState(), threadId);

/** Returns the key under which an open file is marked as unsaved or in conflict. */
export const fileTabKey = (deviceId: string | null | undefined, path: string) =>
  `${deviceOrHere(deviceId) ?? 'local'}:${path}`;

export const createSidePanelSlice: AppSlice<SidePanelSlice> = (set, get) => {
  const panelOf = (threadId: string) => workspacePanel(get(), panelKey(threadId));

  // Merges into the panel as it is at the time of the update, so several patches in one action
  // build on each other. Fields that an older record lacks are filled in and stored.
  const patchTabs = (threadId: string, patch: Partial<WorkspacePanelTabs>) =>
    set((state) => {
      const key = panelKey(threadId);
      const panel = { ...workspacePanel(state, key), ...patch };
      return { sidePanelTabsByWorkspace: { ...state.sidePanelTabsByWorkspace, [key]: panel } };
    });

  // Changes one tab and leaves the others as the same objects. Nothing is stored if the tab does
  // not exist or `change` returns null.
  const changeTab = (
    threadId: string,
    tabId: string,
    change: (tab: SidePanelTabRecord) => Partial<SidePanelTabRecord> | null,
  ) => {
    const { tabs } = panelOf(threadId);
    const tab = tabs.find(({ id }) => id === tabId);
    const changed = tab && change(tab);
    if (changed) patchTabs(threadId, { tabs: tabs.map((one) => (one === tab ? { ...tab, ...changed } : one)) });
  };

  const setFileFlag = (field: 'unsavedFileKeys' | 'conflictedFileKeys', key: string, isSet: boolean) =>
    set((state) => {
      const keys = state[field];
      // The key's presence is the flag. If it already is as wanted, returning `state` itself makes
      // this no change.
      if (Object.hasOwn(keys, key) === isSet) return state;
      return { [field]: isSet ? { ...keys, [key]: true } : withoutKey(keys, key) };
    });

  return {
    ...sidePanelSessionDefaults(),
    sidePanelOpen: false,
    sidePanelWidthFraction: SIDE_PANEL_DEFAULT_VIEWPORT_FRACTION,
    sidePanelResizing: false,

    setSidePanelOpen(_, open) {
      const { sidePanelOpen, latestColumn } = get();
      // An open panel that is opened again still has work to do if another column was used last:
      // `latestColumn` must become `panel`. Closing a closed panel is skipped.
      if (open === sidePanelOpen && (!open || latestColumn === 'panel')) return;
      set({ sidePanelOpen: open, ...(open ? { latestColumn: 'panel' } : { sidePanelExpanded: false }) });
    },
    setSidePanelExpanded(threadId, expanded) {
      if (expanded !== get().sidePanelExpanded) set({ sidePanelExpanded: expanded });
      // An expanded panel has to be open. The reverse case needs nothing here: ending the
      // expansion leaves the panel open, and `setSidePanelOpen` ends the expansion when it closes.
      if (expanded) get().setSidePanelOpen(threadId, true);
    },
    setSidePanelWidth(_, px) {
      // Stores a share, not pixels: in a window of 1600 with a sidebar of 300, 650 pixels become
      // 650 / 1300 = 0.5. The pixels are clamped first, so 5000 is stored as 900 / 1300.
      const sidePanelWidthFraction = fractionFromPx(px, get().leftSidebarWidth);
      if (sidePanelWidthFraction !== get().sidePanelWidthFraction) set({ sidePanelWidthFraction });
    },
    setSidePanelResizing(sidePanelResizing) {
      if (sidePanelResizing !== get().sidePanelResizing) set({ sidePanelResizing });
    },
    setFileUnsaved: (key, unsaved) => setFileFlag('unsavedFileKeys', key, unsaved),
    setFileConflicted: (key, conflicted) => setFileFlag('conflictedFileKeys', key, conflicted),

    openSidePanelTab(threadId, content, label, { background = false } = {}) {
      const { tabs, nextSeq } = panelOf(threadId);
      const open = tabs.find((tab) => showsSame(tab.content, content));
      // A tab that is found keeps its label, content and history; the ones passed in are used only
      // for a new tab.
      const tab = open ?? { id: makeTabId(nextSeq), label, content };
      if (!open) patchTabs(threadId, { tabs: [...tabs, tab], nextSeq: nextSeq + 1 });
      // Has to follow the patch, because selecting ignores an id that is not among the stored
      // tabs.
      if (!background) get().selectSidePanelTab(threadId, tab.id);
      return tab.id;
    },
    revealSidePanelTab(threadId, content, label) {
      const tabId = get().openSidePanelTab(threadId, content, label);
      get().setSidePanelOpen(threadId, true);
      return tabId;
    },
    navigateSidePanelTab: (threadId, tabId, content, label) =>
      changeTab(threadId, tabId, (tab) => ({ content, label, back: [...(tab.back ?? []), entryOf(tab)], forward: [] })),
    // Returns no `back` or `forward`, so `changeTab` keeps those of the tab.
    replaceSidePanelTab: (threadId, tabId, content, label) => changeTab(threadId, tabId, () => ({ content, label })),
    sidePanelTabHistoryStep: (threadId, tabId, direction) =>
      changeTab(threadId, tabId, (tab) => {
        // The page shown moves to the other list. With c shown and `back` [a, b], a step back
        // shows b and leaves `back` [a] and `forward` [c], so a step forward undoes it.
        const opposite = direction === 'back' ? 'forward' : 'back';
        const entry = tab[direction]?.at(-1);
        if (!entry) return null;
        return {
          ...entry,
          [direction]: tab[direction]?.slice(0, -1),
          [opposite]: [...(tab[opposite] ?? []), entryOf(tab)],
        };
      }),

    followMoveInSidePanels: (move) =>
      set(({ sidePanelTabsByWorkspace }) => {
        // A panel in which no tab changed keeps its record, and with it the view cached for that
        // record.
        const panels = Object.entries(sidePanelTabsByWorkspace).map(([key, panel]) => {
          const tabs = panel.tabs.map((tab) => tabAfter(move, tab));
          return [key, areSame(tabs, panel.tabs) ? panel : { ...panel, tabs }];
        });
        return { sidePanelTabsByWorkspace: Object.fromEntries(panels) };
      }),

    selectSidePanelTab(threadId, tabId) {
      const { tabs, activeTabId } = panelOf(threadId);
      // An unknown id is ignored; otherwise `activeTabId` would name a tab that does not exist.
      if (tabId !== activeTabId && tabs.some(({ id }) => id === tabId)) patchTabs(threadId, { activeTabId: tabId });
    },
    closeSidePanelTab(threadId, tabId) {
      const { tabs, activeTabId, overviewOpen } = panelOf(threadId);
      const index = tabs.findIndex(({ id }) => id === tabId);
      if (index < 0) return;
      const left = tabs.toSpliced(index, 1);
      if (left.length > 0) {
        // `left` no longer has the closed tab. Closing b in [a, b, c] has index 1 and picks
        // `left[0]`, which is a. Closing a would give -1, so 0 is used and picks b.
        const neighbour = left[Math.max(0, index - 1)]?.id ?? null;
        patchTabs(threadId, { tabs: left, activeTabId: activeTabId === tabId ? neighbour : activeTabId });
        return;
      }
      // Without tabs, the overview is all that the panel can show, so it has to be open again
      // before the panel is next used.
      patchTabs(threadId, { tabs: left, activeTabId: null, overviewOpen: true });
      // Uses the value from before the patch: a user who had closed the overview gets a closed
      // panel, not the overview.
      if (!overviewOpen) get().setSidePanelOpen(threadId, false);
    },
    reorderSidePanelTabs(threadId, fromTabId, toTabId) {
      const { tabs } = panelOf(threadId);
      const reordered = droppedOnto(tabs, fromTabId, toTabId);
      // The same array back means that the order did not change, so nothing is stored.
      if (reordered !== tabs) patchTabs(threadId, { tabs: reordered });
    },

    goSidePanelHome(threadId) {
      const { activeTabId, overviewOpen } = panelOf(threadId);
      if (activeTabId !== null || !overviewOpen) patchTabs(threadId, { activeTabId: null, overviewOpen: true });
      get().setSidePanelOpen(threadId, true);
    },
    closeSidePanelOverview(threadId) {
      // Resets the tree only where an overview was stored; without one, the defaults apply anyway.
      if (get().sidePanelOverviewByWorkspace[panelKey(threadId)]) get().setSidePanelOverview(threadId, DEFAULT_TREE);
      const { tabs, activeTabId } = panelOf(threadId);
      const [first] = tabs;
      // The overview may be closed only while there is a tab. If the overview was being shown, the
      // first tab becomes active; otherwise the active one stays.
      if (first) patchTabs(threadId, { overviewOpen: false, activeTabId: activeTabId ?? first.id });
      else get().setSidePanelOpen(threadId, false);
    },
    openSidePanelJobs(threadId) {
      get().goSidePanelHome(threadId);
      // Unfolds the lower part too, as the list could otherwise be chosen but stay collapsed.
      get().setSidePanelOverview(threadId, { bottomView: 'jobs', bottomCollapsed: false });
    },
    openSidePanelAutomations(threadId) {
      get().goSidePanelHome(threadId);
      get().setSidePanelOverview(threadId, { bottomView: 'automations', bottomCollapsed: false });
    },
    setSidePanelOverview: (threadId, patch) =>
      set((state) => {
        // The first patch for a workspace starts from the defaults, so a complete overview is
        // stored each time.
        const overview = { ...selectSidePanelOverview(state, threadId), ...patch };
        const byWorkspace = state.sidePanelOverviewByWorkspace;
        return { sidePanelOverviewByWorkspace: { ...byWorkspace, [panelKey(threadId)]: overview } };
      }),
  };
};

/**
 * Gives a new object at each call. Its fields can be compared by identity with the stored ones,
 * the object itself cannot.
 */
function workspacePanel({ sidePanelTabsByWorkspace }: SidePanelSlice, key: string): Required<WorkspacePanelTabs> {
  return { ...DEFAULT_WORKSPACE_TABS, ...sidePanelTabsByWorkspace[key] };
}

/**
 * The number counts within one workspace, so tabs of two workspaces can share it. Only the random
 * part tells them apart then.
 */
const makeTabId = (seq: number) => `sp-${seq}-${Math.random().toString(36).slice(2, 8)}`;
/**
 * Leaves out id and histories, so that a page in a history does not carry a history of its own.
 */
const entryOf = ({ content, label }: SidePanelTabRecord): SidePanelTabEntry => ({ content, label });

/**
 * Applies the move to the page shown and to both histories. It returns the same tab if nothing
 * moved, which lets `followMoveInSidePanels` find unchanged panels by identity.
 */
function tabAfter(move: Move, tab: SidePanelTabRecord): SidePanelTabRecord {
  const follow = (entries: readonly SidePanelTabEntry[] = []) => entries.map((entry) => entryAfter(move, entry));
  const { back, forward } = tab;
  const after = {
    ...entryAfter(move, tab),
    ...(back && { back: follow(back) }),
    ...(forward && { forward: follow(forward) }),
  };
  return isSameData(after, tab) ? tab : after;
}

interface SidePanelView extends Required<WorkspacePanelTabs> {
  open: boolean;
  expanded: boolean;
  widthFraction: number;
}

/**
 * The latest view for each panel record. Keys are held weakly, so views of replaced records can be
 * collected.
 */
const latestViews = new WeakMap<WorkspacePanelTabs, SidePanelView>();

/**
 * Returns the same object until a field differs, so that a selector's subscribers see no change
 * when other state is updated. A patched panel is a new record and starts without a cached view; a
 * change of open, expanded or width replaces the view of the same record.
 */
export function selectSidePanelForThread(state: AppState, threadId: string): SidePanelView {
  const panel = state.sidePanelTabsByWorkspace[panelKey(threadId)] ?? DEFAULT_WORKSPACE_TABS;
  const latest = latestViews.get(panel);
  const view = {
    open: state.sidePanelOpen,
    expanded: state.sidePanelExpanded,
    widthFraction: state.sidePanelWidthFraction,
    ...DEFAULT_WORKSPACE_TABS,
    ...panel,
  };
  if (latest && shallow(latest, view)) return latest;
  latestViews.set(panel, view);
  return view;
}

/**
 * Falls back to one shared object, so the result is also stable for a workspace without a stored
 * overview.
 */
export function selectSidePanelOverview(state: AppState, threadId: string): OverviewView {
  return state.sidePanelOverviewByWorkspace[panelKey(threadId)] ?? DEFAULT_OVERVIEW_VIEW;
}
