import { selectArchivedThreads } from '@vorn/client-core/threads/thread-selectors';
import { useEffect } from 'react';
import { Button } from '../components/ui/controls/button';
import { Toggle } from '../components/ui/controls/toggle';
import { PageToCome } from '../screens/page-to-come';
import { useStore } from '../store/app-store';
import { vornStore } from '../store/session/running-session';
import { useVornStore } from '../store/session/session-scope';
import { PAGE_BY_TAB } from './settings-pages';

export function SettingsView({ tab }: { tab: string }) {
  return (
    <section className="absolute inset-0 overflow-y-auto px-10 pt-10 pb-8">
      <div className="mx-auto flex max-w-216 flex-col gap-3">
        <h1 className="text-title text-highlight mb-4 font-medium">{PAGE_BY_TAB.get(tab)?.label ?? 'Settings'}</h1>
        <Content tab={tab} />
      </div>
    </section>
  );
}

function Content({ tab }: { tab: string }) {
  if (tab === 'settings') return <Preferences />;
  if (tab === 'archived') return <ArchivedThreads />;
  return <PageToCome />;
}

function Preferences() {
  const areTabsByWorkspace = useStore((state) => state.workspaceScopedTabs);
  const autoSavesFiles = useStore((state) => state.fileAutoSave);
  const hasNotices = useStore((state) => state.threadNotifications);
  const hasSystemNotices = useStore((state) => state.systemNotifications);
  const { setWorkspaceScopedTabs, setFileAutoSave, setThreadNotifications, setSystemNotifications } =
    useStore.getState();
  return (
    <>
      <Switch name="Tabs by workspace" isOn={areTabsByWorkspace} onChange={setWorkspaceScopedTabs} />
      <Switch name="Auto-save files" isOn={autoSavesFiles} onChange={setFileAutoSave} />
      <p>When a thread ends or needs you:</p>
      <Switch name="Tell me in this window" isOn={hasNotices} onChange={setThreadNotifications} />
      <Switch name="Tell me through the system" isOn={hasSystemNotices} onChange={setSystemNotifications} />
    </>
  );
}

interface SwitchProps {
  name: string;
  isOn: boolean;
  onChange: (isOn: boolean) => void;
}

function Switch({ name, isOn, onChange }: SwitchProps) {
  return (
    // biome-ignore lint/a11y/noLabelWithoutControl: the toggle is a button, which a label can name
    <label className="flex items-center gap-2">
      <Toggle size="small" value={isOn} onChange={onChange} />
      {name}
    </label>
  );
}

function ArchivedThreads() {
  const threads = useVornStore(selectArchivedThreads);
  const hasMore = useVornStore((state) => state.archivedHasMore);
  const { restoreThread, bulkDeleteThreads } = useStore.getState();
  useEffect(() => void vornStore().getState().fetchArchivedThreads(), []);
  return (
    <>
      {threads.length === 0 && <p className="text-medium text-muted py-12 text-center">No archived threads</p>}
      <ul aria-label="Archived threads">
        {threads.map(({ id, title }) => (
          <li key={id} className="flex items-center gap-2">
            <span className="grow truncate">{title || 'Untitled'}</span>
            <Button onClick={() => restoreThread(id)}>Restore</Button>
            <Button onClick={() => bulkDeleteThreads([id])}>Delete</Button>
          </li>
        ))}
      </ul>
      {hasMore && <Button onClick={() => vornStore().getState().loadMoreArchivedThreads()}>More</Button>}
    </>
  );
}
