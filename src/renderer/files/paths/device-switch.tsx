import type { VDevice } from '@vorn/gateway-api/devices';
import { deviceTitle } from '@vorn/toolbox-protocol/device-display';
import { IconButton } from '../../components/ui/controls/icon-button';
import { deviceIconFor } from '../../components/ui/device-circles/device-icons';
import { Tooltip } from '../../components/ui/hover-details/tooltip';
import { Dropdown } from '../../components/ui/menus/dropdown';
import { deviceHomeTarget, type FileTarget } from '../../store/files/file-targets';
import { useVornStore } from '../../store/session/session-scope';
import { storeView } from '../../store/store-view';
import { DeviceMenuRow } from './device-menu-row';

/** Returns a device's title, even if the device isn't known. A null id stands for this machine. */
export const titleOfPlace = (device: VDevice | undefined, deviceId: string | null) =>
  device ? deviceTitle(device) : deviceId === null ? 'This machine' : 'Device';

interface DeviceSwitchProps {
  threadId: string;
  /** Null for this machine. */
  deviceId: string | null;
  /** Gets the folder in which browsing the chosen device begins. */
  onSwitch(folder: FileTarget): void;
}

/** Shows on which device a path lies, and leads to the others. */
export function DeviceSwitch({ threadId, deviceId, onSwitch }: DeviceSwitchProps) {
  const devices = useVornStore((state) => state.devices);
  const ownId = useVornStore((state) => state.currentDeviceId);
  const shown = devices.find((device) => device.deviceId === (deviceId ?? ownId));
  const title = titleOfPlace(shown, deviceId);
  return (
    <Dropdown
      align="left"
      menuWidth="auto"
      trigger={({ ref, open, toggle }) => (
        <Tooltip message={title} placement="below" disabled={open}>
          <IconButton
            ref={ref}
            icon={deviceIconFor(shown)}
            aria-label="Switch device"
            aria-expanded={open}
            onClick={toggle}
            className="text-dim"
          />
        </Tooltip>
      )}
    >
      {inMenuOrder(devices, ownId).map((device) => (
        <DeviceMenuRow
          key={device.deviceId}
          device={device}
          isCurrent={device === shown}
          onSelect={() => onSwitch(deviceHomeTarget(storeView(), threadId, device.deviceId))}
        />
      ))}
    </Dropdown>
  );
}

/** Returns the devices that can be reached: this machine, then cloud workers, then others. */
function inMenuOrder(devices: readonly VDevice[], ownId: string | null) {
  const rank = ({ deviceId, isWorker }: VDevice) => (deviceId === ownId ? 0 : isWorker ? 1 : 2);
  return devices
    .filter(({ isWorker, isOnline }) => isWorker || isOnline)
    .sort((a, b) => rank(a) - rank(b) || deviceTitle(a).localeCompare(deviceTitle(b)));
}
