import { deviceLabelFor, deviceStatusFor } from '@vorn/toolbox-protocol/device-display';
import { useState } from 'react';
import { createPortal } from 'react-dom';
import { Button } from '../components/ui/controls/button';
import { useWindowKeys } from '../keys/use-window-keys';
import { useVornStore } from '../store/session/session-scope';
import { Folder } from './folder';
import { OpenFile } from './open-file';

/** A file or folder. Another object is read anew, though it may name the same. */
export interface Place {
  /** Null for this machine. */
  deviceId: string | null;
  path: string;
}

/** The files of all devices. Covers the window, so that nothing leads away from a text that is not saved. */
export function Files({ onClose }: { onClose: () => void }) {
  useWindowKeys('dialog', () => false);
  return createPortal(
    <div className="bg-surface-page z-dialog fixed inset-0 flex flex-col">
      <Places onClose={onClose} />
    </div>,
    document.body,
  );
}

function Places({ onClose }: { onClose: () => void }) {
  const devices = useVornStore((state) => state.devices);
  const thisMachine = useVornStore((state) => state.currentDeviceId);
  const [folder, setFolder] = useState<Place | null>(null);
  const [file, setFile] = useState<Place | null>(null);
  // An open file leaves nothing else to click on, so that no typed text gets lost.
  if (file) return <OpenFile file={file} onOpen={setFile} onClose={() => setFile(null)} />;
  return (
    <section aria-label="Files" className="flex grow flex-col gap-2 overflow-y-auto p-2">
      <div className="flex flex-wrap gap-2">
        <Button onClick={onClose}>Back to threads</Button>
        {devices.map((device) => {
          const label = deviceLabelFor(device) + (device.deviceId === thisMachine ? ' (this machine)' : '');
          const open = () => setFolder({ deviceId: device.deviceId, path: '.' });
          return (
            <Button key={device.deviceId} onClick={open}>
              {`${label}: ${deviceStatusFor(device)}`}
            </Button>
          );
        })}
      </div>
      {folder && (
        <Folder key={`${folder.deviceId} ${folder.path}`} folder={folder} onFolder={setFolder} onFile={setFile} />
      )}
    </section>
  );
}
