import type { VDevice } from '@vorn/gateway-api/devices';
import { homeTilde, truncateMiddlePath } from '@vorn/gateway-api/paths';
import type { VProject } from '@vorn/gateway-api/projects';
import { deviceKindFor } from '@vorn/toolbox-protocol/device-display';
import { GitBranch, Laptop } from 'lucide-react';
import { DEVICE_ICONS } from '../../components/ui/device-circles/device-icons';
import { Tooltip } from '../../components/ui/hover-details/tooltip';
import { chooseLocalFolder } from '../../store/devices/choose-local-folder';
import { useSessionStore, useVornStore } from '../../store/session/session-scope';
import { useGitState } from './use-local-git-state';

const CHIP_CLASS =
  'bg-card-subtle text-medium text-muted h-row inline-flex min-w-0 items-center gap-2 rounded-full border px-3';

/** The folder of each device in which the project's threads work. The user can change the one of this machine. */
export function ProjectWorkdirPills({ project }: { project: VProject }) {
  const { getState } = useSessionStore();
  const devices = useVornStore((state) => state.devices);
  if (project.devices.length === 0) return null;

  const changeWorkdir = (deviceId: string, workdir: string) => {
    // Reads the devices again, since another window may have added one while the user chose.
    const current = getState().projects.find(({ id }) => id === project.id)?.devices;
    const changed = current?.map((entry) => (entry.deviceId === deviceId ? { ...entry, workdir } : entry));
    if (changed) void getState().updateProject(project.id, { devices: changed });
  };
  return (
    <div className="flex flex-wrap gap-2">
      {project.devices.map(({ deviceId, workdir }) => (
        <div key={deviceId} className="flex max-w-full flex-wrap gap-2">
          <WorkdirChip
            deviceId={deviceId}
            device={devices.find((device) => device.deviceId === deviceId)}
            workdir={workdir}
            onChange={(path) => changeWorkdir(deviceId, path)}
          />
          <BranchChip deviceId={deviceId} workdir={workdir} />
        </div>
      ))}
    </div>
  );
}

interface WorkdirChipProps {
  deviceId: string;
  /** Missing for devices that belong to another user. */
  device: VDevice | undefined;
  workdir: string;
  onChange(path: string): void;
}

function WorkdirChip({ deviceId, device, workdir, onChange }: WorkdirChipProps) {
  const isHere = useVornStore((state) => state.currentDeviceId === deviceId);
  const name = device?.isWorker ? 'Cloud worker' : device?.hostname || 'Unknown device';
  const Icon = device ? DEVICE_ICONS[deviceKindFor({ os: device.os, isWorker: device.isWorker })] : Laptop;
  const content = (
    <>
      <Tooltip message={device?.isWorker && !isHere ? `${name} — managed` : name}>
        <Icon size={14} className="text-dim shrink-0" />
      </Tooltip>
      <span className="max-w-[min(240px,40vw)] truncate">{truncateMiddlePath(homeTilde(workdir))}</span>
    </>
  );
  if (!isHere) return <span className={`${CHIP_CLASS} border-line-faint`}>{content}</span>;

  const choose = async () => {
    const path = await chooseLocalFolder('Select project working directory');
    if (path !== null) onChange(path);
  };
  return (
    <button
      type="button"
      aria-label={`Change working directory on ${name}`}
      onClick={choose}
      className={`${CHIP_CLASS} border-line hover:bg-surface-hover hover:text-highlight duration-hover transition-colors`}
    >
      {content}
    </button>
  );
}

function BranchChip({ deviceId, workdir }: Pick<WorkdirChipProps, 'deviceId' | 'workdir'>) {
  const state = useGitState(deviceId, workdir);
  if (!state) return null;
  return (
    <span className={`${CHIP_CLASS} border-line-faint`}>
      <GitBranch size={14} className="text-dim shrink-0" />
      <span className="max-w-40 truncate">{state.branch ?? 'detached'}</span>
    </span>
  );
}
