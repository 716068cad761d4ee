import { selectThreadTitle } from '@vorn/client-core/threads/thread-selectors';
import { useStore } from '../store/app-store';
import type { Tab } from '../store/navigation/tab';
import { useVornStore } from '../store/session/session-scope';
import { Button } from '../workbench/controls';

export function TabBar() {
  const tabs = useStore((state) => state.tabs);
  const selectedTabId = useStore((state) => (state.appView ? null : state.selectedTabId));
  const { openNewThreadTab } = useStore.getState();
  return (
    <div className="bg-surface-chrome flex items-start gap-2 p-2">
      <div role="tablist" aria-label="Tabs" className="flex min-w-0 grow flex-wrap items-center gap-2">
        {tabs.map((tab) => (
          <TabButton key={tab.id} tab={tab} isSelected={tab.id === selectedTabId} />
        ))}
      </div>
      <Button name="New tab" onClick={openNewThreadTab} />
    </div>
  );
}

function TabButton({ tab: { id, page }, isSelected }: { tab: Tab; isSelected: boolean }) {
  const title = useVornStore((state) => (page.type === 'thread' ? selectThreadTitle(state, page.id) : 'Draft'));
  return (
    <button
      type="button"
      role="tab"
      aria-selected={isSelected}
      className="aria-selected:text-highlight max-w-40 shrink-0 truncate aria-selected:underline"
      onClick={() => useStore.getState().selectTab(id)}
    >
      {title}
    </button>
  );
}
