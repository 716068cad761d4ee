/*
 * Shows a button for each device and below them the files of the one chosen. Until a button is
 * pressed, chosen is null and this machine is taken. isUnsaved is kept here, above the file that
 * reports it, because it has to lock the device buttons too: another device would remount
 * DeviceFiles through its key and lose the text.
 */
import {
  deviceIsToolless,
  deviceLabelFor,
  deviceRosterOrder,
  deviceStatusFor,
} from '@vorn/toolbox-protocol/device-display';
import { useState } from 'react';
import { Button } from '../../components/ui/button';
import { useVornStore } from '../../store/session/session-scope';
import { DeviceFiles } from './device-files';

/** The files and repositories of the user's devices. */
export function Files({ isHidden }: { isHidden: boolean }) {
  const devices = useVornStore((state) => state.devices);
  const thisMachine = useVornStore((state) => state.currentDeviceId);
  const [chosen, setChosen] = useState<string | null>(null);
  const [isUnsaved, setIsUnsaved] = useState(false);
  // Stays undefined when no device in the list has that id, which leads to the request to choose
  // one.
  const device = devices.find(({ deviceId }) => deviceId === (chosen ?? thisMachine));
  // Hiding is done by class alone, so the open file and its changes outlast it.
  return (
    <section aria-label="Files" className={`min-w-0 grow flex-col ${isHidden ? 'hidden' : 'flex'}`}>
      <fieldset aria-label="Devices" inert={isUnsaved} className="flex flex-wrap gap-2 p-2 inert:opacity-50">
        {deviceRosterOrder(devices).map((one) => (
          <Button
            key={one.deviceId}
            aria-pressed={one === device}
            className="aria-pressed:bg-surface-active"
            disabled={deviceIsToolless(one)}
            onClick={() => setChosen(one.deviceId)}
          >
            {deviceLabelFor(one)}
            {one.deviceId === thisMachine && ' (this machine)'}: {deviceStatusFor(one)}
          </Button>
        ))}
      </fieldset>
      {device ? (
        <DeviceFiles key={device.deviceId} device={device} isUnsaved={isUnsaved} onUnsaved={setIsUnsaved} />
      ) : (
        <p className="text-muted p-3">Choose a device.</p>
      )}
    </section>
  );
}
