import { useStore } from '../store/app-store';
import { SettingsSidebar } from './settings-sidebar';
import { ThreadListSidebar } from './thread-list-sidebar';

export function Sidebar() {
  const isInSettings = useStore((state) => state.appView?.type === 'settings');
  return isInSettings ? <SettingsSidebar /> : <ThreadListSidebar />;
}
