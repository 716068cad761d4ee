/*
 * Browses one device: path names the folder to read, file the one open beside it, and round counts
 * the readings. Folder, GoTo and a rename or deletion report a new place through open, which sets
 * all three; a click on a file sets only file, so the list stays as it is. While a text has
 * unsaved changes, the path field and the folder are inert, and of these parts only the open file
 * can be used.
 */
import type { VDevice } from '@vorn/gateway-api/devices';
import { useCallback, useState } from 'react';
import { TextField } from '../../components/ui/text-field';
import { Folder, readFolder } from './folder';
import { FromDevice } from './from-device';
import { OpenFile } from './open-file';
import { Repository } from './repository';

interface DeviceFilesProps {
  device: VDevice;
  /** A text has changes: nothing else opens until they are saved or discarded. */
  isUnsaved: boolean;
  onUnsaved: (isUnsaved: boolean) => void;
}

/** A folder, and beside it the file that was opened from it, else its repository. */
export function DeviceFiles({ device, isUnsaved, onUnsaved }: DeviceFilesProps) {
  const { deviceId } = device;
  const [path, setPath] = useState('.');
  const [file, setFile] = useState<string | null>(null);
  /** The folder is read anew when it changes. */
  const [round, setRound] = useState(0);
  // Its identity must hold while the folder stays the same: FromDevice reads anew for another
  // function and takes its children away meanwhile, which would drop the open file's unsaved text
  // as soon as isUnsaved changes.
  const read = useCallback((signal: AbortSignal) => readFolder(deviceId, path, signal), [deviceId, path]);
  const open = (folder: string, opened: string | null = null) => {
    setPath(folder);
    setFile(opened);
    // Reload gives the same path, so read stays the same; the new key from round is what starts
    // another reading.
    setRound(round + 1);
  };
  return (
    <>
      <div inert={isUnsaved} className="px-2 inert:opacity-50">
        <GoTo onFolder={open} />
      </div>
      <FromDevice key={round} device={device} read={read}>
        {(folder) => (
          <div className="flex min-h-0 grow">
            <div inert={isUnsaved} className="w-72 shrink-0 overflow-y-auto inert:opacity-50">
              <Folder device={device} folder={folder} onFolder={open} onFile={setFile} />
            </div>
            <div className="border-line-faint min-w-0 grow overflow-y-auto border-l">
              {file !== null && (
                <OpenFile
                  key={file}
                  device={device}
                  path={file}
                  isUnsaved={isUnsaved}
                  onUnsaved={onUnsaved}
                  onMoved={(moved) => open(folder.path, moved)}
                />
              )}
              {file === null && folder.page.variant === 'entries' && <Repository device={device} path={folder.path} />}
            </div>
          </div>
        )}
      </FromDevice>
    </>
  );
}

function GoTo({ onFolder }: { onFolder: (path: string) => void }) {
  const [path, setPath] = useState('');
  return (
    <form
      onSubmit={(event) => {
        event.preventDefault();
        if (path) onFolder(path);
      }}
    >
      <TextField
        aria-label="Go to folder"
        placeholder="Go to folder"
        value={path}
        onChange={(event) => setPath(event.target.value)}
      />
    </form>
  );
}
