/*
 * Shows one switch that depends on the platform, the installed version, and a row for the update
 * channel that can be hidden. The channel lives in the app store, whereas the switch reads and
 * writes its value through the desktop bridge. Repeated clicks on the version go through useTaps,
 * which shows or hides the channel row. MachineSwitch keeps its own copy of the value it has read,
 * because the bridge is asynchronous.
 */
import { COHORTS, DEFAULT_COHORT, type UpdateCohort } from '@vorn/shared/update-cohorts';
import { useEffect, useRef, useState } from 'react';
import { Dropdown } from '../../components/ui/menus/dropdown';
import { ActionButton } from '../../components/ui/page/action-button';
import { useStore } from '../../store/app-store';
import { SettingsBlock, SettingsRow, SwitchRow } from '../rows';

const COHORT_LABELS: Record<UpdateCohort, string> = { prod: 'Production', staging: 'Staging' };

/** This many clicks on the version within the time below show or hide the update channel. */
const COHORT_TAP_THRESHOLD = 7;
const COHORT_TAP_WINDOW_MS = 3000;

/** The settings of this machine, and the version that runs on it. */
export function ThisDevice() {
  const cohort = useStore((state) => state.updateCohort);
  const { setUpdateCohort } = useStore.getState();
  // The cohort decides this only when the page opens, so a device on staging sees the picker at
  // once. Choosing the default in the picker later doesn't make it vanish.
  const [isPickerVisible, setIsPickerVisible] = useState(cohort !== DEFAULT_COHORT);
  const isLinux = desktopBridge.platform === 'linux';
  // `isPickerVisible` is still the value from before the click here. Hiding the picker also
  // returns to the default cohort, so no other channel stays in force without its row.
  const handleVersionTap = useTaps(() => {
    setIsPickerVisible(!isPickerVisible);
    if (isPickerVisible) setUpdateCohort(DEFAULT_COHORT);
  });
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
            options={COHORTS}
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
 * Counts clicks within a sliding window. They are kept in a ref because a click that isn't the
 * last one needs no new render.
 */
function useTaps(onEnough: () => void) {
  const times = useRef<readonly number[]>([]);
  return () => {
    const now = Date.now();
    // A click exactly 3000 ms old no longer counts. Seven clicks 400 ms apart end at 2400 ms and
    // are enough; 500 ms apart, the seventh comes at 3000 ms, the first one drops out and six
    // remain.
    times.current = [...times.current.filter((time) => now - time < COHORT_TAP_WINDOW_MS), now];
    if (times.current.length < COHORT_TAP_THRESHOLD) return;
    // Without this, an eighth quick click would call `onEnough` again and undo the seventh. Now it
    // starts a new count.
    times.current = [];
    onEnough();
  };
}

/**
 * `read` is a dependency of the effect that loads the value, so it must be the same function on
 * each render; a new one would start another read.
 */
interface MachineSwitchProps {
  label: string;
  description: string;
  read(): Promise<boolean>;
  write(isOn: boolean): Promise<void>;
}

/** A switch for a setting of the machine. It goes back when the machine refuses the change. */
function MachineSwitch({ label, description, read, write }: MachineSwitchProps) {
  // Null until the first read has ended. Meanwhile the switch looks off and can't be used, so no
  // change can be made to a value that isn't known.
  const [isOn, setIsOn] = useState<boolean | null>(null);
  // A failed read counts as off and still enables the switch. `void` keeps the promise from being
  // returned to React, which expects a cleanup function or nothing.
  useEffect(
    () =>
      void read()
        .catch(() => false)
        .then(setIsOn),
    [read],
  );
  // The switch moves before the write has ended, so it doesn't lag behind the click. With two
  // values, the one to return to is simply the opposite of `to`.
  const flip = (to: boolean) => {
    setIsOn(to);
    write(to).catch(() => setIsOn(!to));
  };
  return (
    <SwitchRow label={label} description={description} value={isOn ?? false} disabled={isOn === null} onChange={flip} />
  );
}
