import { type GitTarget, selectGitSummaryForTarget } from '@vorn/client-core/devices/git-slice';
import { dirLabel } from '@vorn/gateway-api/paths';
import { deviceLabelFor } from '@vorn/toolbox-protocol/device-display';
import { GitBranch } from 'lucide-react';
import { deviceIconFor } from '../../components/ui/device-circles/device-icons';
import { Tooltip } from '../../components/ui/hover-details/tooltip';
import { useVornStore } from '../../store/session/session-scope';

/** A folder of a device, with the branch and the changes of its repository. */
export function WorkdirPill({ target }: { target: GitTarget }) {
  const device = useVornStore((state) => state.devices.find(({ deviceId }) => deviceId === target.deviceId));
  const summary = useVornStore((state) => selectGitSummaryForTarget(state, target));
  const Icon = deviceIconFor(device);
  return (
    <span className="border-line-faint text-small text-muted h-button flex max-w-full min-w-0 items-center gap-1.5 rounded-full border px-3">
      <Tooltip message={deviceLabelFor(device)}>
        <Icon size={12} className="text-dim" />
      </Tooltip>
      <span className="truncate">{dirLabel(target.workdir)}</span>
      {summary?.branch && (
        <>
          <GitBranch size={12} className="text-dim ml-1.5 shrink-0" />
          <span className="max-w-40 truncate">{summary.branch}</span>
        </>
      )}
      {summary && summary.count > 0 && (
        <span className="text-faint ml-1 shrink-0 tabular-nums">
          +{summary.additions} −{summary.deletions}
        </span>
      )}
    </span>
  );
}
