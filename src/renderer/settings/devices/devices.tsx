import { errorMessage } from '@vorn/gateway-api/http-error';
import { deviceNameFor } from '@vorn/toolbox-protocol/device-display';
import { Cloud, Plus } from 'lucide-react';
import { useEffect, useState } from 'react';
import { Blank } from '../../components/ui/blank';
import { ConfirmModal } from '../../components/ui/dialogs/confirm-modal';
import { ActionButton } from '../../components/ui/page/action-button';
import { vornStore } from '../../store/session/running-session';
import { useVornStore } from '../../store/session/session-scope';
import { SectionHeader, SettingsBlock } from '../rows';
import { DeviceCard } from './device-card';

export function DevicesContent() {
  const devices = useVornStore((state) => state.devices);
  const currentId = useVornStore((state) => state.currentDeviceId);
  const [removingId, setRemovingId] = useState<string | null>(null);
  useEffect(() => void vornStore().getState().fetchDevices(), []);
  if (devices.length === 0) return <Blank>No devices found</Blank>;

  const clients = devices.filter(({ isWorker }) => !isWorker);
  const workers = devices.filter(({ isWorker }) => isWorker);
  const removing = clients.find(({ deviceId }) => deviceId === removingId);
  return (
    <>
      {clients.length > 0 && (
        <>
          <SectionHeader title="Clients" isFirst />
          <div className="flex flex-col gap-2">
            {clients.map((device) => (
              <DeviceCard
                key={device.deviceId}
                device={device}
                onRemoveDevice={device.deviceId === currentId ? undefined : () => setRemovingId(device.deviceId)}
              />
            ))}
          </div>
        </>
      )}
      <SectionHeader title="Workers" isFirst={clients.length === 0} />
      {workers.length > 0 ? (
        <div className="flex flex-col gap-2">
          {workers.map((device) => (
            <DeviceCard key={device.deviceId} device={device} />
          ))}
        </div>
      ) : (
        <NoWorker />
      )}
      {removing && (
        <RemoveDeviceConfirmModal
          deviceName={deviceNameFor(removing) ?? 'This device'}
          onCancel={() => setRemovingId(null)}
          onConfirm={() => {
            setRemovingId(null);
            void vornStore().getState().removeDevice(removing.deviceId);
          }}
        />
      )}
    </>
  );
}

function NoWorker() {
  const [creatingWorker, setCreatingWorker] = useState(false);
  const [workerError, setWorkerError] = useState<string | null>(null);
  const create = async () => {
    setCreatingWorker(true);
    setWorkerError(null);
    try {
      await vornStore().getState().createWorkerDevice();
    } catch (error) {
      setWorkerError(errorMessage(error, 'Failed to create worker'));
    } finally {
      setCreatingWorker(false);
    }
  };
  return (
    <SettingsBlock className="flex min-h-16 items-center gap-3.5 py-2.5">
      <Cloud size={20} strokeWidth={1.75} className="text-dim shrink-0" />
      <div className="min-w-0 flex-1 wrap-break-word">
        <p className="text-medium text-highlight">No worker yet</p>
        <p role="status" className={`text-normal ${workerError ? 'text-error-ink' : 'text-muted'}`}>
          {workerError ?? 'Provision a cloud worker to run tools off-device.'}
        </p>
      </div>
      <ActionButton
        icon={Plus}
        iconPosition="start"
        variant="accent"
        minWidth="auto"
        label="Create Worker"
        loadingLabel="Creating..."
        loading={creatingWorker}
        onClick={() => void create()}
      />
    </SettingsBlock>
  );
}

interface RemoveDeviceConfirmModalProps {
  deviceName: string;
  onConfirm(): void;
  onCancel(): void;
}

const RemoveDeviceConfirmModal = ({ deviceName, ...rest }: RemoveDeviceConfirmModalProps) => (
  <ConfirmModal
    title="Remove device?"
    body={
      <p className="wrap-anywhere">
        <strong className="text-primary font-medium">{deviceName}</strong> will be disconnected and removed from all
        projects. Signing back in on that machine reconnects it as a new device.
      </p>
    }
    confirmLabel="Remove"
    {...rest}
  />
);
