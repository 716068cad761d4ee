import type { VDevice } from '@vorn/gateway-api/devices';
import { deviceNameFor, deviceStatusFor } from '@vorn/toolbox-protocol/device-display';
import { Circle, Info, Trash2 } from 'lucide-react';
import { deviceIconFor } from '../../components/ui/device-circles/device-icons';
import { Dot, STATUS_DOT_CLASS } from '../../components/ui/dot';
import { Tooltip } from '../../components/ui/hover-details/tooltip';
import { Dropdown } from '../../components/ui/menus/dropdown';
import { AnimatedChevron } from '../../components/ui/motion/animated-chevron';
import { AnimatedCollapse } from '../../components/ui/motion/animated-collapse';
import { ActionButton } from '../../components/ui/page/action-button';
import { useConnectionStatus } from '../../composer/frame/connection-status';
import { useStore } from '../../store/app-store';
import { vornStore } from '../../store/session/running-session';
import { useVornStore } from '../../store/session/session-scope';
import { SettingsBlock, SettingsRow } from '../rows';
import { DeviceName } from './device-name';
import { FolderPicker } from './folder-picker';
import { useChosen } from './use-chosen';

const APPROVAL_POLICIES = ['always_approve', 'always_ask'] as const;
const APPROVAL_LABELS = { always_approve: 'Approve All', always_ask: 'Ask All' };

interface DeviceCardProps {
  device: VDevice;
  /** Missing if the device can't be removed. */
  onRemoveDevice?: () => void;
}

export function DeviceCard({ device, onRemoveDevice }: DeviceCardProps) {
  const { deviceId, isWorker, os } = device;
  const isOpen = useStore((state) => state.expandedDevices.has(deviceId));
  const isCurrent = useVornStore((state) => state.currentDeviceId === deviceId);
  const Icon = deviceIconFor(device);
  const name = deviceNameFor(device) ?? (isWorker ? 'Worker' : 'Device');
  const about = [os, isWorker && 'Cloud worker', isCurrent && 'This machine'].filter(Boolean).join(' · ');
  return (
    <SettingsBlock padded={false}>
      <div className="relative flex min-h-16 items-center gap-3.5 px-4 py-2.5">
        <button
          type="button"
          aria-expanded={isOpen}
          aria-label={name}
          onClick={() => useStore.getState().toggleDeviceExpanded(deviceId)}
          className="rounded-card absolute inset-0 -outline-offset-2"
        />
        <Icon size={20} strokeWidth={1.75} className="text-dim shrink-0" />
        <div className="min-w-0 flex-1">
          <DeviceName deviceId={deviceId} name={name} />
          {about && (
            <p className="text-normal text-muted flex items-center gap-1.5">
              <span className="truncate">{about}</span>
              <span className="relative flex shrink-0">
                <Tooltip
                  message={isWorker ? 'Always on, executes tools remotely' : 'Executes tools locally'}
                  placement="above"
                >
                  <Info size={10} className="text-dim" />
                </Tooltip>
              </span>
            </p>
          )}
        </div>
        <OnlineIndicator {...device} />
        <AnimatedChevron open={isOpen} size={14} className="text-dim" />
      </div>
      <AnimatedCollapse open={isOpen}>
        <div className="border-line-faint border-t px-4">
          <Workdir device={device} canChange={isCurrent} />
          <ToolApproval device={device} />
          {onRemoveDevice && (
            <SettingsRow label="Remove device" description="Disconnect and remove">
              <ActionButton
                icon={Trash2}
                iconPosition="start"
                variant="accent"
                minWidth="auto"
                label="Remove"
                onClick={onRemoveDevice}
              />
            </SettingsRow>
          )}
        </div>
      </AnimatedCollapse>
    </SettingsBlock>
  );
}

function Workdir({ device: { deviceId, defaultWorkdir }, canChange }: { device: VDevice; canChange: boolean }) {
  const [workdir, choose] = useChosen(defaultWorkdir, (path) =>
    vornStore().getState().updateDeviceWorkdir(deviceId, path),
  );
  return (
    <SettingsRow label="Workdir" description="Default working directory for new threads">
      <FolderPicker aria-label="Workdir" value={workdir} onChange={choose} disabled={!canChange} />
    </SettingsRow>
  );
}

function ToolApproval({ device: { deviceId, toolApprovalPolicy } }: { device: VDevice }) {
  const [policy, choose] = useChosen(toolApprovalPolicy, (chosen) =>
    vornStore().getState().updateDevicePolicy(deviceId, chosen),
  );
  return (
    <SettingsRow label="Tool approval" description="How tool calls are handled on this device">
      <Dropdown
        aria-label="Tool approval"
        options={APPROVAL_POLICIES}
        selected={policy}
        label={(option) => APPROVAL_LABELS[option]}
        onSelect={choose}
      />
    </SettingsRow>
  );
}

const STATUS_LABELS = { online: 'Online', idle: 'Idle', offline: 'Offline' };

/** Whether a device is online. Without a connection to the gateway, the last known state may be outdated. */
function OnlineIndicator(device: Pick<VDevice, 'isOnline' | 'isWorker'>) {
  const isConnected = useConnectionStatus(null) === 'connected';
  const status = deviceStatusFor(device);
  return (
    <span className="text-normal text-muted flex shrink-0 items-center gap-2">
      {isConnected ? <Dot className={STATUS_DOT_CLASS[status]} /> : <Circle size={8} strokeWidth={3} />}
      {isConnected ? STATUS_LABELS[status] : 'Unknown'}
    </span>
  );
}
