import type { VDevice } from '@vorn/gateway-api/devices';
import { deviceStatusFor } from '@vorn/toolbox-protocol/device-display';
import { Circle } from 'lucide-react';
import { Dot, STATUS_DOT_CLASS } from '../../components/ui/dot';
import { useConnectionStatus } from '../../composer/frame/connection-status';

const LABELS = { online: 'Online', idle: 'Idle', offline: 'Offline' };

/** Whether a device is online. Without a connection to the gateway, the last known state may be outdated. */
export function OnlineIndicator(device: Pick<VDevice, 'isOnline' | 'isWorker'>) {
  const isConnected = useConnectionStatus(null) === 'connected';
  const status = deviceStatusFor(device);
  return (
    <span className="text-normal text-muted flex shrink-0 items-center gap-2">
      {isConnected ? <Dot className={STATUS_DOT_CLASS[status]} /> : <Circle size={8} strokeWidth={3} />}
      {isConnected ? LABELS[status] : 'Unknown'}
    </span>
  );
}
