import { X } from 'lucide-react';
import { IconButton } from '../components/ui/controls/icon-button';
import { useStore } from '../store/app-store';
import { selectSidePanelForThread } from '../store/side-panel/side-panel-slice';
import { clusterWidthOver } from './side-panel-cluster';

interface SidePanelTabBarProps {
  threadId: string;
  expanded: boolean;
  /** How far the buttons at the window's top left reach. */
  clusterWidth: number;
}

export function SidePanelTabBar({ threadId, expanded, clusterWidth }: SidePanelTabBarProps) {
  const { tabs, activeTabId, overviewOpen } = useStore((state) => selectSidePanelForThread(state, threadId));
  const { goSidePanelHome, selectSidePanelTab, closeSidePanelTab } = useStore.getState();
  return (
    <div
      style={{
        // Only where the bar lies under them: 100 % is its own width.
        paddingLeft: `max(0px, ${clusterWidth}px - 100vw + 100%)`,
        paddingRight: clusterWidthOver(expanded),
      }}
      className="bg-surface-chrome border-line-faint h-band flex shrink-0 border-b"
    >
      <ul aria-label="Panel tabs" className="flex min-w-0 grow items-center gap-3 overflow-x-auto px-3">
        {overviewOpen && (
          <li>
            <TabButton label="Overview" isActive={activeTabId === null} onClick={() => goSidePanelHome(threadId)} />
          </li>
        )}
        {tabs.map(({ id, label }) => (
          <li key={id} className="flex shrink-0 items-center">
            <TabButton label={label} isActive={id === activeTabId} onClick={() => selectSidePanelTab(threadId, id)} />
            <IconButton
              icon={X}
              size="small"
              aria-label={`Close ${label}`}
              onClick={() => closeSidePanelTab(threadId, id)}
            />
          </li>
        ))}
      </ul>
    </div>
  );
}

function TabButton({ label, isActive, onClick }: { label: string; isActive: boolean; onClick: () => void }) {
  return (
    <button
      type="button"
      aria-current={isActive}
      className="text-muted aria-[current=true]:text-highlight max-w-32 truncate"
      onClick={onClick}
    >
      {label}
    </button>
  );
}
