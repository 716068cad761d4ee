/*
 * Lists the entries of one folder on a device and leads on from there. A path typed into the form
 * or a clicked entry goes to the parent as a place, and the listing is read anew once the parent
 * hands back another folder.
 */
import { fsList } from '@vorn/toolbox-protocol/files';
import { useCallback, useState } from 'react';
import type { Place } from './files';
import { FromDevice } from './from-device';
import { NameForm } from './name-form';
import { Problem } from './problem';
import { readableName } from './readable-name';

const MOST_ENTRIES = 500;

interface FolderProps {
  folder: Place;
  onFolder: (folder: Place) => void;
  onFile: (file: Place) => void;
}

export function Folder({ folder, onFolder, onFile }: FolderProps) {
  const { deviceId } = folder;
  // Takes only its first value from the prop: a later `folder` changes the listing, but not this
  // text, unless the parent mounts the component anew.
  const [path, setPath] = useState(folder.path);
  const open = () => onFolder({ deviceId, path });
  // Typing renders this component again, so the function is kept until `folder` changes. A new one
  // each time would ask the device at every key.
  const read = useCallback(() => {
    const everything = { recursive: false, includeHidden: true, respectGitignore: false };
    return fsList(folder.deviceId, { path: folder.path, ...everything, maxEntries: MOST_ENTRIES });
  }, [folder]);
  return (
    <>
      <NameForm label="Folder" name={path} onType={setPath} action="Open" onSubmit={open} />
      <FromDevice read={read}>
        {(page) => {
          if (page.variant !== 'entries') return <Problem text="This is no folder that can be opened." />;
          if (page.entries.length === 0) return <p>This folder is empty.</p>;
          return (
            <ul aria-label="Entries">
              {page.entries.map(({ path: entry, fileType }) => {
                // Any type but a directory goes to `onFile`.
                const isFolder = fileType === 'directory';
                const show = isFolder ? onFolder : onFile;
                return (
                  <li key={entry}>
                    <button type="button" onClick={() => show({ deviceId, path: entry })}>
                      {readableName(entry.slice(entry.lastIndexOf('/') + 1))}
                      {isFolder && '/'}
                    </button>
                  </li>
                );
              })}
              {page.nextCursor !== null && <li>Only the first {MOST_ENTRIES} are shown.</li>}
            </ul>
          );
        }}
      </FromDevice>
    </>
  );
}
