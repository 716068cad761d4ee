import { counted } from '@vorn/client-core/text/counted';
import { selectThreadRows } from '@vorn/client-core/threads/thread-selectors';
import type { VProject } from '@vorn/gateway-api/projects';
import { type DeviceKind, deviceKindFor, deviceNameFor } from '@vorn/toolbox-protocol/device-display';
import { useVornStore } from '../store/session/session-scope';
import { ProjectIcon } from './project-icon';
import { DEVICE_ICONS } from './ui/device-circles/device-icons';
import { formatActiveAgo } from './ui/format-ago';
import { Tooltip } from './ui/hover-details/tooltip';

export const PROJECT_DETAIL_WIDTH = 320;

interface ProjectDetailContentProps {
  name: string | null;
  icon: string | null;
  description: string | null;
  /** The project's working directory on this machine. */
  workdir: string | null;
  /** The kind and name of this machine. */
  workdirDevice: { kind: DeviceKind; title: string } | null;
  threadCount: number | null;
  updatedAt: string | null;
}

/** The content of the card beside a project's row. */
export function ProjectDetailContent({
  name,
  icon,
  description,
  workdir,
  workdirDevice,
  threadCount,
  updatedAt,
}: ProjectDetailContentProps) {
  const DeviceIcon = workdirDevice && DEVICE_ICONS[workdirDevice.kind];
  return (
    <div className="text-muted text-small">
      <p className="text-medium text-highlight flex gap-2 font-medium">
        <ProjectIcon icon={icon} size={15} className="mt-0.5 shrink-0" />
        <span className="line-clamp-2 min-w-0 wrap-anywhere">{name?.trim() || '(unnamed)'}</span>
      </p>
      {workdir && (
        <p className="flex items-center gap-1.5 pt-1.5">
          <span className="truncate font-mono">{workdir}</span>
          {DeviceIcon && (
            <span className="text-faint flex shrink-0 items-center gap-1.5">
              on
              <Tooltip message={`Workdir on ${workdirDevice.title} (this device)`}>
                <DeviceIcon size={12} />
              </Tooltip>
            </span>
          )}
        </p>
      )}
      {description && <p className="text-normal line-clamp-2 pt-1.5 wrap-anywhere">{description}</p>}
      <p className="text-faint flex justify-between pt-2.5 tabular-nums">
        <span>{threadCount !== null && formatThreadCount(threadCount)}</span>
        <span>{updatedAt && formatActiveAgo(updatedAt)}</span>
      </p>
    </div>
  );
}

const formatThreadCount = (count: number) => counted(count, 'thread');

/**
 * Like `ProjectDetailContent`, for a project of this session. Counts the threads only while it is shown, not for every
 * row of a menu.
 */
export function ProjectDetails({ project }: { project: VProject }) {
  const { id, name, icon, description, devices, updatedAt } = project;
  const deviceId = useVornStore((state) => state.currentDeviceId);
  const device = useVornStore((state) => state.devices.find((one) => one.deviceId === state.currentDeviceId));
  const threadCount = useVornStore((state) => {
    if (!state.threadsSynced) return null;
    return selectThreadRows(state).filter((row) => row.projectId === id && row.kind !== 'subagent').length;
  });
  return (
    <ProjectDetailContent
      {...{ name, icon, description, threadCount, updatedAt }}
      workdir={devices.find((one) => one.deviceId === deviceId)?.workdir ?? null}
      workdirDevice={device ? { kind: deviceKindFor(device), title: deviceNameFor(device) ?? 'this device' } : null}
    />
  );
}
