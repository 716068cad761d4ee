import { modHotkey } from '../../keys/mod-hotkey';
import { useStore } from '../../store/app-store';
import { SectionHeader, SettingsBlock, SwitchRow } from '../rows';

export const PreferencesContent = () => (
  <>
    <SectionHeader title="General" isFirst />
    <General />
  </>
);

function General() {
  const threadNotifications = useStore((state) => state.threadNotifications);
  const systemNotifications = useStore((state) => state.systemNotifications);
  const fileAutoSave = useStore((state) => state.fileAutoSave);
  const workspaceScopedTabs = useStore((state) => state.workspaceScopedTabs);
  const compactTerminalCalls = useStore((state) => state.compactTerminalCalls);
  const actions = useStore.getState();
  return (
    <SettingsBlock>
      <SwitchRow
        label="Chat notifications"
        description="Show a toast when a chat in the background finishes or needs attention"
        value={threadNotifications}
        onChange={actions.setThreadNotifications}
      />
      <SwitchRow
        label="System notifications"
        description="Notify through the OS when a chat finishes or needs attention while the app is in the background"
        value={systemNotifications}
        onChange={actions.setSystemNotifications}
      />
      <SwitchRow
        label="Auto-save files"
        description={`Save file viewer edits automatically as you type. When off, save with ${modHotkey('S')}`}
        value={fileAutoSave}
        onChange={actions.setFileAutoSave}
      />
      <SwitchRow
        label="Scope tabs to workspace"
        description="Group a workspace's chats as its own tabs (one workspace, many chats). When off, tabs span the project and each new chat is its own workspace."
        value={workspaceScopedTabs}
        onChange={actions.setWorkspaceScopedTabs}
      />
      <SwitchRow
        label="Compact terminal calls"
        description="Show commands as one-line rows that open their output in the side panel, instead of full output cards"
        value={compactTerminalCalls}
        onChange={actions.setCompactTerminalCalls}
      />
    </SettingsBlock>
  );
}
