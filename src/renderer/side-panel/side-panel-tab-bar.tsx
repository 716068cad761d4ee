import { TableOfContents } from 'lucide-react';
import { useRef } from 'react';
import { useDragReorder } from '../components/ui/scrolling/use-drag-reorder';
import { FIRST_TAB_AT_LINE, moreTabsFade, TabChip } from '../components/ui/tabs/tab-chip';
import { useTabKeys } from '../components/ui/tabs/use-tab-keys';
import { PER_TAB_PADDING, useTabOverflow } from '../components/ui/tabs/use-tab-overflow';
import { useWidth } from '../components/ui/use-width';
import { useStore } from '../store/app-store';
import { useIsSidebarShown } from '../store/navigation/columns-slice';
import { closePanelTab } from '../store/side-panel/close-tab-with-files';
import { type SidePanelTabRecord, selectSidePanelForThread } from '../store/side-panel/side-panel-slice';
import { clusterWidthOver } from './side-panel-buttons';
import { SidePanelTab } from './side-panel-tab';

const OVERVIEW = { id: '__overview__' };
const SIDE_PANEL_MAX_TAB_WIDTH = 108;

interface SidePanelTabBarProps {
  threadId: string;
  expanded: boolean;
  /** How far the buttons at the window's top left reach, in pixels. */
  clusterWidth: number;
}

export function SidePanelTabBar({ threadId, expanded, clusterWidth }: SidePanelTabBarProps) {
  const strip = useRef<HTMLDivElement>(null);
  const { tabs, activeTabId, overviewOpen } = useStore((state) => selectSidePanelForThread(state, threadId));
  const isAtLine = useIsSidebarShown() || !expanded;
  const actions = useStore.getState();
  const select = (id: string) =>
    id === OVERVIEW.id ? actions.goSidePanelHome(threadId) : actions.selectSidePanelTab(threadId, id);
  const close = (id: string) =>
    id === OVERVIEW.id ? actions.closeSidePanelOverview(threadId) : closePanelTab(threadId, id);

  const all: readonly (SidePanelTabRecord | typeof OVERVIEW)[] = overviewOpen ? [OVERVIEW, ...tabs] : tabs;
  const ids = all.map(({ id }) => id);
  const selectedId = activeTabId ?? OVERVIEW.id;
  const { currentId, tabListKeys } = useTabKeys({ ids, selectedId, onClose: close });
  const { startIndex, endIndex, tabWidth, holdTabs, holdTabsWithout, releaseTabs } = useTabOverflow({
    tabCount: all.length,
    selectedIndex: ids.indexOf(currentId ?? ''),
    containerWidth: useWidth(strip),
    maxTabWidth: SIDE_PANEL_MAX_TAB_WIDTH,
  });
  const shown = all.slice(startIndex, endIndex);
  const width = tabWidth + PER_TAB_PADDING;
  const { draggingId, beginDrag, styleFor } = useDragReorder({
    ids: shown.map(({ id }) => id).filter((id) => id !== OVERVIEW.id),
    itemSize: width,
    onReorder: (id, targetId) => actions.reorderSidePanelTabs(threadId, id, targetId),
  });
  return (
    <div
      style={{
        // Leaves room for these buttons only if the bar is under them. 100 % is the bar's own width.
        paddingLeft: `max(0px, ${clusterWidth}px - 100vw + 100%)`,
        paddingRight: clusterWidthOver(expanded),
      }}
      className="bg-surface-chrome before:border-line-faint h-band relative flex shrink-0 select-none [--tab-surface:var(--color-popover-bg)] before:absolute before:inset-x-0 before:bottom-0 before:border-b"
    >
      <div ref={strip} onPointerLeave={releaseTabs} className="min-w-0 grow overflow-hidden">
        <div
          role="tablist"
          aria-label="Panel tabs"
          className={`flex h-full ${isAtLine ? FIRST_TAB_AT_LINE : ''} ${moreTabsFade(startIndex, endIndex, all.length)}`}
          {...tabListKeys}
        >
          {shown.map((tab, index) => {
            const { id } = tab;
            const chip = {
              place: [startIndex + index + 1, all.length] as const,
              isSelected: id === selectedId,
              isTabStop: id === currentId,
              width,
              onSelect() {
                holdTabs();
                select(id);
              },
              onClose() {
                holdTabsWithout(startIndex + index);
                close(id);
              },
            };
            return 'content' in tab ? (
              <SidePanelTab
                key={id}
                tab={tab}
                {...chip}
                dragStyle={styleFor(id)}
                dragging={id === draggingId}
                onPointerDown={(event) => beginDrag(id, event)}
              />
            ) : (
              <TabChip key={id} id={id} title="Overview" leading={<TableOfContents size={12} />} {...chip} />
            );
          })}
        </div>
      </div>
    </div>
  );
}
