import { Contrast, LogOut, type LucideIcon, Moon, Sun } from 'lucide-react';
import { Dropdown } from '../../components/ui/menus/dropdown';
import { MenuRow } from '../../components/ui/menus/menu-rows';
import { ActionButton } from '../../components/ui/page/action-button';
import { modHotkey } from '../../keys/mod-hotkey';
import { useStore } from '../../store/app-store';
import { vornStore } from '../../store/session/running-session';
import { useVornStore } from '../../store/session/session-scope';
import type { ColorSchemeOverride } from '../../store/settings/settings-slice';
import { SectionHeader, SettingsBlock, SettingsRow, SwitchRow } from '../rows';
import { ThisDevice } from './this-device';

export const PreferencesContent = () => (
  <>
    <SectionHeader title="General" isFirst />
    <General />
    <SectionHeader title="Privacy" />
    <Privacy />
    <SectionHeader title="Account" />
    <Account />
    <SectionHeader title="This device" />
    <ThisDevice />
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
      <SettingsRow label="Theme" description="Light, dark, or follow the system">
        <ThemeMenu />
      </SettingsRow>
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

const colorSchemeDisplayNames: Record<ColorSchemeOverride, string> = {
  system: 'System',
  light: 'Light',
  dark: 'Dark',
};
const SCHEMES: readonly [ColorSchemeOverride, LucideIcon][] = [
  ['system', Contrast],
  ['light', Sun],
  ['dark', Moon],
];
const SCHEME_ICONS = new Map(SCHEMES);

function ThemeMenu() {
  const chosen = useStore((state) => state.colorSchemeOverride);
  const ChosenIcon = SCHEME_ICONS.get(chosen) ?? Contrast;
  return (
    <Dropdown aria-label="Theme" triggerLabel={colorSchemeDisplayNames[chosen]} leadingIcon={<ChosenIcon size={14} />}>
      {SCHEMES.map(([scheme, Icon]) => (
        <MenuRow
          key={scheme}
          icon={<Icon size={15} />}
          label={colorSchemeDisplayNames[scheme]}
          isSelected={scheme === chosen}
          onClick={() => useStore.getState().setColorSchemeOverride(scheme)}
        />
      ))}
    </Dropdown>
  );
}

function Privacy() {
  const shareUsageData = useVornStore((state) => state.shareUsageData);
  return (
    <SettingsBlock>
      <SwitchRow
        label="Share usage data"
        description="Anonymized prompts and tool runs, used to improve vorn and train Tamsel models"
        value={shareUsageData}
        onChange={(share) => void vornStore().getState().setShareUsageData(share)}
      />
    </SettingsBlock>
  );
}

function Account() {
  const name = useVornStore(({ user }) => user && (user.name || user.email || user.id));
  return (
    <SettingsBlock>
      {name && (
        <SettingsRow label="Signed in as" description="The account connected to this device">
          <span className="text-medium text-primary max-w-80 truncate">{name}</span>
        </SettingsRow>
      )}
      <SettingsRow label="Sign out" description="Remove your saved credentials from this device">
        <ActionButton
          icon={LogOut}
          iconPosition="start"
          variant="accent"
          minWidth="auto"
          label="Sign Out"
          onClick={useStore.getState().signOut}
        />
      </SettingsRow>
    </SettingsBlock>
  );
}
