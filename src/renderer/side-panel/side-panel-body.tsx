import { useLayoutEffect, useRef } from 'react';
import { KeptLayer, useLatestActive } from '../components/ui/kept-layers';
import { useStore } from '../store/app-store';
import { useIsPanelShown } from '../store/navigation/columns-slice';
import { selectSidePanelForThread } from '../store/side-panel/side-panel-slice';
import { TerminalHomeView } from './overview/overview';
import { TabContent } from './tab-views';
import { useWorkspaceWork } from './use-workspace-work';

const TAB_CACHE_LIMIT = 10;

/** Shows the active tab, or the panel's home without one. The latest tabs stay mounted. */
export function SidePanelBody({ threadId }: { threadId: string }) {
  const { tabs, activeTabId } = useStore((state) => selectSidePanelForThread(state, threadId));
  const isOpen = useIsPanelShown();
  useWorkspaceWork(threadId, isOpen);
  const mounted = useLatestActive(activeTabId, TAB_CACHE_LIMIT);
  const shown = tabs.filter(({ id }) => mounted.includes(id)).sort((a, b) => (a.id < b.id ? -1 : 1));
  const isAtHome = !tabs.some(({ id }) => id === activeTabId);
  const wasOpen = useLatestActive(isOpen ? 'open' : null, 1).length > 0;
  const body = useRef<HTMLDivElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another tab may have hidden the focused element
  useLayoutEffect(() => {
    const { activeElement: focused } = document;
    if (!body.current?.contains(focused) || focused?.checkVisibility()) return;
    body.current.closest<HTMLElement>('[data-side-panel]')?.focus({ preventScroll: true });
  }, [activeTabId]);
  return (
    <div ref={body} className="relative min-h-0 grow">
      {shown.map((tab) => (
        <KeptLayer key={tab.id} isActive={tab.id === activeTabId}>
          <div role="tabpanel" aria-label={tab.label} className="flex h-full flex-col">
            <TabContent threadId={threadId} tab={tab} isActive={tab.id === activeTabId} />
          </div>
        </KeptLayer>
      ))}
      {isAtHome && wasOpen && <TerminalHomeView threadId={threadId} />}
    </div>
  );
}
