import type { VDevice } from '@vorn/gateway-api/devices';
import { deviceIsToolless, deviceLabelFor, deviceStatusFor } from '@vorn/toolbox-protocol/device-display';
import { FolderOpen } from 'lucide-react';
import { IconButton } from '../components/ui/controls/icon-button';
import { deviceIconFor } from '../components/ui/device-circles/device-icons';
import { Dot, STATUS_DOT_CLASS } from '../components/ui/dot';
import { Tooltip } from '../components/ui/hover-details/tooltip';
import { PathNavigator } from '../files/paths/path-navigator';

/** Puts this machine first, then cloud workers, then other devices, and last those without files. */
export function sortDevicesForProject(devices: readonly VDevice[], currentDeviceId: string | null): VDevice[] {
  const rank = (device: VDevice) => {
    if (device.deviceId === currentDeviceId) return 0;
    if (device.isWorker) return 1;
    return deviceIsToolless(device) ? 3 : 2;
  };
  return [...devices].sort(
    (a, b) =>
      rank(a) - rank(b) ||
      Number(b.isOnline) - Number(a.isOnline) ||
      deviceLabelFor(a).localeCompare(deviceLabelFor(b)),
  );
}

/** The home folder, in which threads on a cloud worker start. */
const HOME_FOLDER = '~';

/** Returns the folders in which a new project starts on each device, unless people choose others. */
export function seedWorkdirs(devices: readonly VDevice[], currentDeviceId: string | null, ownWorkdir: string | null) {
  const seeds = new Map<string, string>();
  for (const device of devices) {
    const { deviceId, isWorker, defaultWorkdir } = device;
    const seed = defaultWorkdir || (deviceId === currentDeviceId && ownWorkdir);
    if (seed && !deviceIsToolless(device)) seeds.set(deviceId, isWorker ? HOME_FOLDER : seed);
  }
  return seeds;
}

interface NewProjectDeviceRowsProps {
  devices: readonly VDevice[];
  currentDeviceId: string | null;
  /** The chosen folder of each device. A device without one keeps its default. */
  workdirs: ReadonlyMap<string, string>;
  onWorkdirChange(deviceId: string, path: string): void;
}

/** A field for each device, for the folder in which the project's threads start. */
export function NewProjectDeviceRows({ devices, currentDeviceId, ...paths }: NewProjectDeviceRowsProps) {
  return devices.map((device) => (
    <DeviceRow key={device.deviceId} device={device} isCurrent={device.deviceId === currentDeviceId} {...paths} />
  ));
}

interface DeviceRowProps extends Pick<NewProjectDeviceRowsProps, 'workdirs' | 'onWorkdirChange'> {
  device: VDevice;
  isCurrent: boolean;
}

function DeviceRow({ device, isCurrent, workdirs, onWorkdirChange }: DeviceRowProps) {
  const { deviceId, isWorker, defaultWorkdir } = device;
  const Icon = deviceIconFor(device);
  const label = deviceLabelFor(device);
  const path = workdirs.get(deviceId) || (!isWorker && defaultWorkdir) || HOME_FOLDER;
  return (
    <li className="flex min-h-12 items-center gap-3">
      <span className="border-line text-muted relative flex size-7 shrink-0 items-center justify-center rounded-full border">
        <Icon size={14} />
        <span className="bg-surface-modal absolute -right-px -bottom-px flex rounded-full p-[1.5px]">
          <Dot size="small" className={STATUS_DOT_CLASS[deviceStatusFor(device)]} />
        </span>
      </span>
      <span className="w-32 shrink-0">
        <span className="text-normal text-highlight block truncate">{label}</span>
        {isCurrent && <span className="text-small text-faint block">This device</span>}
      </span>
      {deviceIsToolless(device) ? (
        <span className="text-normal text-faint">No file access</span>
      ) : (
        <fieldset aria-label={`Folder on ${label}`} className="flex min-w-0 flex-1">
          <PathNavigator
            path={path}
            deviceId={isCurrent ? null : deviceId}
            kind="directory"
            directoriesOnly
            homePath={(isWorker && defaultWorkdir) || undefined}
            onNavigate={(target) => onWorkdirChange(deviceId, target.path)}
          />
        </fieldset>
      )}
      {isCurrent && (
        <Tooltip message="Show in folder" placement="below">
          <IconButton
            icon={FolderOpen}
            aria-label="Show in folder"
            onClick={() => void desktopBridge.showItemInFolder(path)}
          />
        </Tooltip>
      )}
    </li>
  );
}
