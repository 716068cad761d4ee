import { selectThreadUnread } from '@vorn/client-core/notifications/notifications-slice';
import { findThreadById, selectThreadTitle } from '@vorn/client-core/threads/thread-selectors';
import { Archive, Plus, SquarePen } from 'lucide-react';
import { type ComponentProps, type MouseEvent, useRef, useState } from 'react';
import { ThreadDot, threadStateText } from '../components/status-dot';
import { asOneClick } from '../components/ui/clicks/double-clicks';
import { Tooltip } from '../components/ui/hover-details/tooltip';
import { useDragReorder } from '../components/ui/scrolling/use-drag-reorder';
import { FIRST_TAB_AT_LINE, moreTabsFade, TabChip } from '../components/ui/tabs/tab-chip';
import { useTabKeys } from '../components/ui/tabs/use-tab-keys';
import { PER_TAB_PADDING, useTabOverflow } from '../components/ui/tabs/use-tab-overflow';
import { useWidth } from '../components/ui/use-width';
import { WINDOW_CLOSE_AREA_PX } from '../components/ui/window-close';
import { modHotkey } from '../keys/mod-hotkey';
import { useWindowKeys } from '../keys/use-window-keys';
import { isWindowCovered } from '../keys/window-keys';
import { TOGGLE_BUTTON_SIZE, TOGGLE_PAD_LEFT, TOGGLE_PAD_RIGHT_MAX } from '../side-panel/side-panel-buttons';
import { useStore } from '../store/app-store';
import { useIsPanelShown, useIsSidebarShown } from '../store/navigation/columns-slice';
import type { TabPage } from '../store/navigation/pages';
import { selectWorkspacePanelThreadId } from '../store/navigation/workspace-panel-thread';
import { useVornStore } from '../store/session/session-scope';
import { useStoreView } from '../store/store-view';
import { registerTabStripEl } from './tab-entrance';

const PLUS_BUTTON_WIDTH = 40;

/** The tabs of the project or workspace. A tab that has no room scrolls into view when it is selected. */
export function TabBar() {
  const bar = useRef<HTMLDivElement>(null);
  const tabs = useStore((state) => state.tabs);
  const selectedTabId = useStore((state) => state.selectedTabId);
  const isAtSidebar = useIsSidebarShown();
  const { selectTab, closeTab, reorderTabs, openNewThreadTab, cycleTab } = useStore.getState();

  const ids = tabs.map(({ id }) => id);
  const { currentId, tabListKeys } = useTabKeys({ ids, selectedId: selectedTabId, onClose: closeTab });
  const { startIndex, endIndex, tabWidth, holdTabs, holdTabsWithout, releaseTabs } = useTabOverflow({
    tabCount: tabs.length,
    selectedIndex: ids.indexOf(currentId ?? ''),
    containerWidth: useWidth(bar),
    reservedWidth: PLUS_BUTTON_WIDTH + useCoveredWidth(),
  });
  const width = tabWidth + PER_TAB_PADDING;
  const { draggingId, beginDrag, styleFor } = useDragReorder({
    ids: ids.slice(startIndex, endIndex),
    itemSize: width,
    onReorder: reorderTabs,
  });
  useWindowKeys('navigation', ({ key, ctrlKey, metaKey, altKey, shiftKey }) => {
    if (key !== 'Tab' || !ctrlKey || metaKey || altKey || isWindowCovered()) return false;
    cycleTab(shiftKey ? -1 : 1);
    return true;
  });
  /** Whether the last click was the first of two, and closed no tab that was there. */
  const isFirstBesideTabs = useRef(false);
  const takeClickBesideTabs = ({ detail }: MouseEvent) => {
    if (detail === 2 && isFirstBesideTabs.current) openNewThreadTab();
    isFirstBesideTabs.current = detail === 1;
  };

  return (
    <div
      ref={bar}
      onPointerLeave={releaseTabs}
      className="before:border-line-faint relative flex overflow-hidden select-none [--tab-surface:var(--color-surface-page)] before:absolute before:inset-x-0 before:bottom-0 before:border-b"
    >
      <div ref={registerTabStripEl} className="flex shrink-0">
        <div
          role="tablist"
          aria-label="Tabs"
          className={`contents ${isAtSidebar ? FIRST_TAB_AT_LINE : ''} ${moreTabsFade(startIndex, endIndex, tabs.length)}`}
          {...tabListKeys}
        >
          {tabs.slice(startIndex, endIndex).map(({ id, page }, index) => (
            <Tab
              key={id}
              page={page}
              id={id}
              place={[startIndex + index + 1, tabs.length]}
              isSelected={id === selectedTabId}
              isTabStop={id === currentId}
              width={width}
              dragStyle={styleFor(id)}
              dragging={id === draggingId}
              onPointerDown={(event) => beginDrag(id, event)}
              onSelect={() => {
                holdTabs();
                selectTab(id);
              }}
              onClose={() => {
                holdTabsWithout(startIndex + index);
                closeTab(id);
              }}
            />
          ))}
        </div>
        <div style={{ width: PLUS_BUTTON_WIDTH }} className="relative *:size-full">
          <Tooltip message="New tab" hotkey={modHotkey('T')} placement="below" gap={6}>
            <button
              type="button"
              aria-label="New tab"
              onClick={asOneClick(openNewThreadTab)}
              className="text-dim hover:text-highlight duration-hover flex size-full items-center justify-center -outline-offset-2 transition-colors"
            >
              <Plus size={14} />
            </button>
          </Tooltip>
        </div>
      </div>
      <div role="none" onClick={takeClickBesideTabs} className="relative grow" />
    </div>
  );
}

/** Returns how much of the bar's right end lies under the buttons of the side panel and the window. */
function useCoveredWidth() {
  const hasPanel = useStoreView(selectWorkspacePanelThreadId) !== null;
  const isPanelOpen = useIsPanelShown();
  if (!hasPanel) return WINDOW_CLOSE_AREA_PX;
  return isPanelOpen ? 0 : WINDOW_CLOSE_AREA_PX + TOGGLE_PAD_LEFT + TOGGLE_BUTTON_SIZE + TOGGLE_PAD_RIGHT_MAX;
}

type TabProps = { page: TabPage } & Omit<ComponentProps<typeof TabChip>, 'title' | 'leading' | 'description'>;

function Tab({ page, ...chip }: TabProps) {
  if (page.type === 'thread') return <ThreadTab threadId={page.id} {...chip} />;
  return <TabChip title={page.workspaceId ? 'New chat' : 'New thread'} leading={<SquarePen size={12} />} {...chip} />;
}

function ThreadTab({ threadId, ...chip }: { threadId: string } & Omit<TabProps, 'page'>) {
  const title = useVornStore((state) => selectThreadTitle(state, threadId));
  const thread = useVornStore((state) => findThreadById(state, threadId));
  const isUnread = useVornStore((state) => selectThreadUnread(state, threadId));
  const [latestTitle, setLatestTitle] = useState(title);
  if (thread && title !== latestTitle) setLatestTitle(title); // the tab of a deleted thread keeps it
  return (
    <TabChip
      title={latestTitle}
      leading={
        thread?.archived ? <Archive size={12} /> : <ThreadDot thread={thread} isUnread={isUnread} size="small" />
      }
      description={thread?.archived ? 'Archived' : thread && threadStateText(thread, isUnread)}
      {...chip}
    />
  );
}
