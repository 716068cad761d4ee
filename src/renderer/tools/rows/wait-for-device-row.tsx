/*
 * Draws one compact line for a call that waits on a device: its verb, the device's icon and a
 * duration. While the call runs, the duration counts down; afterwards it is the time that the call
 * took. The pieces after the verb are each left out, with their joining word, when their value is
 * unknown.
 */
import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import { isToolRunning } from '@vorn/client-core/feed/tool-call-state';
import { deviceNameFor } from '@vorn/toolbox-protocol/device-display';
import { MonoPill } from '../../components/ui/controls/mono-pill';
import { DEVICE_ICONS } from '../../components/ui/device-circles/device-icons';
import { relativeTimeShort } from '../../components/ui/format-ago';
import { Tooltip } from '../../components/ui/hover-details/tooltip';
import { useVornStore } from '../../store/session/session-scope';
import { describe } from '../describe-tool';
import { elapsedSeconds, formatDuration } from '../durations';
import { minorToolIcon } from '../minor-tool-icons';
import { type KnownDevice, useToolScope } from '../tool-scope';
import { secondsIn, useSecondsLeft } from './countdown';
import { CallVerb, ToolLine, Word } from './tool-line';

/** A call that waits for a device to come online, with the time that is left. */
export function WaitForDeviceRow({ tc }: { tc: ToolCallInfo }) {
  const { lookup } = useToolScope();
  // A slug that matches no known device gives undefined, and the row is then drawn without one.
  const device = lookup.devices.find(({ slug }) => slug === tc.args.device);
  const Icon = minorToolIcon(tc);
  const isRunning = isToolRunning(tc);
  const wanted = secondsIn(tc.args.timeout_seconds);
  // The hook has to be called in every state of the call, so a call that has ended passes null
  // instead of skipping it.
  const left = useSecondsLeft(tc, isRunning ? wanted : null);
  // A countdown at 0 becomes null and hides the pill. After the end, a wait of 60 seconds that
  // took 12 shows 12, and falls back to 60 if the time taken isn't known.
  const seconds = isRunning ? left || null : (elapsedSeconds(tc) ?? wanted);
  return (
    <ToolLine icon={<Icon size={14} />}>
      <CallVerb tc={tc} category={describe(tc.name).category} />
      {device && (
        <>
          <Word>on</Word>
          <DeviceOrb device={device} />
        </>
      )}
      {seconds !== null && (
        <>
          <Word>for</Word>
          <MonoPill className="tabular-nums">{formatDuration(seconds)}</MonoPill>
        </>
      )}
    </ToolLine>
  );
}

function DeviceOrb({ device }: { device: KnownDevice }) {
  const Icon = DEVICE_ICONS[device.kind];
  return (
    <Tooltip message={<LastSeen device={device} />}>
      <Icon size={14} className="text-faint" />
    </Tooltip>
  );
}

/** When a device was last seen. This changes all the time, so it is read only while its tooltip is open. */
function LastSeen({ device }: { device: KnownDevice }) {
  const lastSeenAt = useVornStore((state) => state.devices.find((one) => one.deviceId === device.deviceId)?.lastSeenAt);
  const seen = lastSeenAt && relativeTimeShort(lastSeenAt);
  const name = deviceNameFor(device) ?? 'Unknown device';
  // Without this case, a device seen this moment would read "now ago".
  return seen ? `${name} · last seen ${seen === 'now' ? 'just now' : `${seen} ago`}` : name;
}
