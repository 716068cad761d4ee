/*
 * Draws the preferences page, whose settings live in three places. Theme, notifications, files,
 * tabs and update channel are in the app store; usage sharing and the user are in the session
 * store; launching at login or running in the background belongs to the machine, behind
 * desktopBridge. Store values are read through selectors and redraw their section when they
 * change. A machine setting has no subscription: it is read when its switch mounts and written at
 * each flip. Repeated clicks on the version show or hide the update channel.
 */
import { DEFAULT_COHORT, type UpdateCohort } from '@vorn/shared/update-cohorts';
import { Contrast, LogOut, type LucideIcon, Moon, Sun } from 'lucide-react';
import { useEffect, useRef, useState } from 'react';
import { Dropdown } from '../../components/ui/menus/dropdown';
import { MenuRow } from '../../components/ui/menus/menu-rows';
import { ActionButton } from '../../components/ui/page/action-button';
import { modHotkey } from '../../keys/mod-hotkey';
import { useStore } from '../../store/app-store';
import { vornStore } from '../../store/session/running-session';
import { useVornStore } from '../../store/session/session-scope';
import type { ColorSchemeOverride } from '../../store/settings/settings-slice';
import { SectionHeader, SettingsBlock, SettingsRow, SwitchRow } from '../rows';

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
  // One selector for each value, so that the section redraws only when one of these changes and
  // not with every change of the store.
  const threadNotifications = useStore((state) => state.threadNotifications);
  const systemNotifications = useStore((state) => state.systemNotifications);
  const fileAutoSave = useStore((state) => state.fileAutoSave);
  const workspaceScopedTabs = useStore((state) => state.workspaceScopedTabs);
  const compactTerminalCalls = useStore((state) => state.compactTerminalCalls);
  // Read without subscribing, since only the setters are taken from it.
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
/**
 * The order of the menu. The record above must name every scheme or it won't compile, but one left
 * out here would merely be absent from the menu.
 */
const SCHEMES: readonly [ColorSchemeOverride, LucideIcon][] = [
  ['system', Contrast],
  ['light', Sun],
  ['dark', Moon],
];
const SCHEME_ICONS = new Map(SCHEMES);

function ThemeMenu() {
  const chosen = useStore((state) => state.colorSchemeOverride);
  // The map's lookup may give undefined as far as the types know, so there has to be an icon to
  // fall back on.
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
  // The switch keeps no state of its own and shows what the store holds, so it follows if the
  // store changes the value again.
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
  // Skips empty strings as well as null: a user with the name "" is shown by email, and one
  // without either by id. Without a user the row is left out.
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

/** The menu has them in this order. */
const COHORT_LABELS: Record<UpdateCohort, string> = { prod: 'Production', staging: 'Staging' };
/**
 * Keys that are no numbers come in the order they were written, here prod before staging. The cast
 * is needed because Object.keys is typed as plain strings.
 */
const MENU_COHORTS = Object.keys(COHORT_LABELS) as UpdateCohort[];

/** This many clicks on the version within the time below show or hide the update channel. */
const COHORT_TAP_THRESHOLD = 7;
/**
 * Counted back from the latest click, so the window slides along and doesn't start at the first
 * one.
 */
const COHORT_TAP_WINDOW_MS = 3000;

/** The settings of this machine, and the version that runs on it. */
function ThisDevice() {
  const cohort = useStore((state) => state.updateCohort);
  const { setUpdateCohort } = useStore.getState();
  // Shown from the start on any channel but the default, so that whoever is on one can leave it
  // without knowing of the clicks. The initial value counts only at mount: going back to the
  // default in the menu leaves the row in place.
  const [isPickerVisible, setIsPickerVisible] = useState(cohort !== DEFAULT_COHORT);
  // Decides between the two machine switches, and whether there is a button to check for updates.
  const isLinux = desktopBridge.platform === 'linux';
  // The handler is made anew with each render, so the callback sees the current visibility.
  const handleVersionTap = useTaps(() => {
    setIsPickerVisible(!isPickerVisible);
    // The value here is still the one from before the flip, so this runs when the row is being
    // hidden. Going back to the default keeps another channel from staying active with no row to
    // show it.
    if (isPickerVisible) setUpdateCohort(DEFAULT_COHORT);
  });
  // While the channel row is hidden, the version loses what follows its plus sign: "1.4.0+abc"
  // reads "1.4.0". A channel other than the default is named behind it.
  return (
    <SettingsBlock>
      {isLinux ? (
        <MachineSwitch
          label="Keep running in background"
          description="Closing the window leaves Vorn running in the system tray, so this device stays connected. Requires a desktop with system tray support."
          read={desktopBridge.getKeepRunningInBackground}
          write={desktopBridge.setKeepRunningInBackground}
        />
      ) : (
        <MachineSwitch
          label="Launch at login"
          description="Start Vorn automatically when you log in to your computer"
          read={desktopBridge.getOpenAtLogin}
          write={desktopBridge.setOpenAtLogin}
        />
      )}
      <SettingsRow label="Version" description="The installed desktop client build">
        {isLinux && (
          <ActionButton
            minWidth="auto"
            label="Check for updates"
            onClick={() => void desktopBridge.checkForUpdateManual()}
          />
        )}
        {/* biome-ignore lint/a11y/noStaticElementInteractions lint/a11y/useKeyWithClickEvents: hidden from those who don't know of it */}
        <span onClick={handleVersionTap} className="text-medium text-primary cursor-default tabular-nums select-none">
          {isPickerVisible ? __VORN_CLIENT_VERSION__ : __VORN_CLIENT_VERSION__.split('+')[0]}
          {cohort !== DEFAULT_COHORT && <span className="text-secondary"> ({COHORT_LABELS[cohort]})</span>}
        </span>
      </SettingsRow>
      {isPickerVisible && (
        <SettingsRow
          label="Update channel"
          description="Switching back to Public won't downgrade your installed version — you'll stay on the staging build until public catches up."
        >
          <Dropdown
            aria-label="Update channel"
            placement="above"
            options={MENU_COHORTS}
            selected={cohort}
            label={(option) => COHORT_LABELS[option]}
            onSelect={setUpdateCohort}
          />
        </SettingsRow>
      )}
    </SettingsBlock>
  );
}

/**
 * Returns a click handler that calls onEnough once enough clicks lie close together.
 */
function useTaps(onEnough: () => void) {
  // A ref outlives the renders between clicks and causes none itself.
  const times = useRef<readonly number[]>([]);
  return () => {
    const now = Date.now();
    // Drops clicks that are 3000 ms old or older and adds this one. Clicks every 400 ms from 0 to
    // 2400 make seven and are enough; had the seventh come at 3100, the first would have dropped
    // out and left six.
    times.current = [...times.current.filter((time) => now - time < COHORT_TAP_WINDOW_MS), now];
    if (times.current.length < COHORT_TAP_THRESHOLD) return;
    // Starts from zero again, or the eighth quick click would undo what the seventh did.
    times.current = [];
    onEnough();
  };
}

interface MachineSwitchProps {
  label: string;
  description: string;
  /**
   * Should be the same function in each render, because a new one makes the switch read the
   * setting again.
   */
  read(): Promise<boolean>;
  /**
   * A rejection means that the change was refused; the resolved value isn't looked at.
   */
  write(isOn: boolean): Promise<void>;
}

/** A switch for a setting of the machine. It goes back when the machine refuses the change. */
function MachineSwitch({ label, description, read, write }: MachineSwitchProps) {
  // Null until the machine has answered. Meanwhile the switch is shown as off and disabled, so
  // that nobody flips a value that isn't known yet.
  const [isOn, setIsOn] = useState<boolean | null>(null);
  // A read that fails counts as off and still enables the switch. The catch stands before the
  // then, so that setIsOn gets a boolean in either case.
  useEffect(
    () =>
      void read()
        .catch(() => false)
        .then(setIsOn),
    [read],
  );
  // Shows the new position at once and doesn't wait for the machine. If the write fails, the
  // opposite of the wanted value is the one from before: a refused change to on ends at off.
  const flip = (to: boolean) => {
    setIsOn(to);
    write(to).catch(() => setIsOn(!to));
  };
  return (
    <SwitchRow label={label} description={description} value={isOn ?? false} disabled={isOn === null} onChange={flip} />
  );
}
