/*
 * Reads one file and picks a view by the variant of the answer: text goes to TextFile, images to
 * Picture, and the rest to a short note. For an image the first reading serves only to tell its
 * type, and Picture fetches the raw bytes in a second one. Drawn turns them into an object URL
 * that it owns. When TextFile calls onReload, round goes up and the new key makes FromDevice start
 * over.
 */
import type { VDevice } from '@vorn/gateway-api/devices';
import { fsRead } from '@vorn/toolbox-protocol/files';
import { fsFetchRaw } from '@vorn/toolbox-protocol/raw-file';
import { type ReactNode, useCallback, useEffect, useState } from 'react';
import { nameIn, readable } from './file-names';
import { FromDevice } from './from-device';
import { Manage } from './manage';
import { TextFile } from './text-file';

const MOST_LINES = 5000;

interface OpenFileProps {
  device: VDevice;
  path: string;
  isUnsaved: boolean;
  onUnsaved: (isUnsaved: boolean) => void;
  onMoved: (path: string | null) => void;
}

export function OpenFile({ device, path, isUnsaved, onUnsaved, onMoved }: OpenFileProps) {
  const { deviceId } = device;
  /** The file is read anew when it changes. */
  const [round, setRound] = useState(0);
  // Must stay the same function while isUnsaved switches, else FromDevice would read again and
  // take away the TextFile with its changes.
  const read = useCallback(() => fsRead(deviceId, { path, maxLines: MOST_LINES }), [deviceId, path]);
  return (
    <div className="flex h-full flex-col gap-2 p-3">
      <h2 className="text-highlight font-medium break-all">{readable(nameIn(path))}</h2>
      <Manage device={device} path={path} onMoved={onMoved} disabled={isUnsaved} />
      <FromDevice key={round} device={device} read={read}>
        {(file) => {
          switch (file.variant) {
            case 'text': {
              const reload = () => setRound(round + 1);
              return <TextFile device={device} path={path} file={file} onUnsaved={onUnsaved} onReload={reload} />;
            }
            case 'binary':
              // For image/png a picture is drawn, for application/pdf the note names the type, and
              // without a guess it ends after the word text.
              if (file.mimeGuess?.startsWith('image/')) return <Picture device={device} path={path} />;
              return <Note>This file is no text{file.mimeGuess && `, but ${file.mimeGuess}`}.</Note>;
            case 'not_a_file':
              return <Note>This is no file that can be opened.</Note>;
            default:
              return <Note>This file is not there.</Note>;
          }
        }}
      </FromDevice>
    </div>
  );
}

function Note({ children }: { children: ReactNode }) {
  return <p className="text-muted">{children}</p>;
}

const NO_PICTURE = {
  not_found: 'This file is not there.',
  not_a_file: 'This is no file that can be opened.',
  too_large: 'This picture is too large to be shown.',
  unchanged: null, // is answered only to those who name what they have
};

function Picture({ device, path }: Pick<OpenFileProps, 'device' | 'path'>) {
  const read = useCallback(() => fsFetchRaw(device.deviceId, { path }), [device.deviceId, path]);
  // Half characters stand for bytes that are no text, and a path with one is not well formed. The
  // check comes after useCallback, because hooks must run in the same order at each render, and
  // before FromDevice, so that nothing is fetched.
  if (!path.isWellFormed())
    return <Note>To see this picture, rename it: its name is no text, so it can't be fetched.</Note>;
  return (
    <FromDevice device={device} read={read}>
      {(file) =>
        file.variant === 'bytes' ? (
          <Drawn blob={file.blob} name={nameIn(path)} />
        ) : (
          <Note>{NO_PICTURE[file.variant]}</Note>
        )
      }
    </FromDevice>
  );
}

function Drawn({ blob, name }: { blob: Blob; name: string }) {
  const [url, setUrl] = useState<string>();
  const [isBroken, setIsBroken] = useState(false);
  useEffect(() => {
    const address = URL.createObjectURL(blob);
    setUrl(address);
    // Runs for a new blob and on unmount; an object URL that is not revoked keeps its blob in
    // memory.
    return () => URL.revokeObjectURL(address);
  }, [blob]);
  if (isBroken) return <Note>This picture can't be shown.</Note>;
  // The effect sets url, so the first render draws nothing.
  return url && <img src={url} alt={name} className="max-w-full self-start" onError={() => setIsBroken(true)} />;
}
