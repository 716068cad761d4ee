/*
 * Lists a folder in pages and offers ways on from it. readFolder fetches the absolute path and the
 * first page; Folder draws the header and a Page, and a Page can hold a NextPage, which reads from
 * the cursor and draws another Page inside itself. The current folder belongs to the parent: going
 * up, reloading, making, renaming and deleting end in a call of onFolder, and the parent then
 * reads anew. Names are joined and sent as they are, and pass through readable only for display.
 */
import type { VDevice } from '@vorn/gateway-api/devices';
import type { FsListResult } from '@vorn/toolbox-protocol/file-results';
import { fsList, fsMkdir, fsStat } from '@vorn/toolbox-protocol/files';
import { useCallback, useState } from 'react';
import { Button } from '../../components/ui/button';
import { TextField } from '../../components/ui/text-field';
import { Problem } from '../controls';
import { nameIn, pathIn, readable } from './file-names';
import { FromDevice } from './from-device';
import { Manage } from './manage';
import { useChange } from './use-change';

/** So few that the window goes on while they are drawn. */
const PAGE_ENTRIES = 200;

const REFUSALS = {
  not_found: 'This folder is not there.',
  not_a_directory: 'This is no folder.',
  permission_denied: 'You have no permission to look into this folder.',
};

type FolderOnDevice = Awaited<ReturnType<typeof readFolder>>;

/** A folder's absolute path and first entries. */
export async function readFolder(deviceId: string, path: string, signal: AbortSignal) {
  // Both go out together, since neither needs the other's answer; if either rejects, the whole
  // reading fails.
  const [place, page] = await Promise.all([fsStat(deviceId, { path }), listPage(deviceId, path, undefined, signal)]);
  // Up asks for /a/b/.. and the stat answer supplies the path to show. Without such an answer the
  // asked path is kept, so that the header still has a name.
  return { path: place.variant === 'stat' ? place.path : path, page };
}

interface FolderProps {
  device: VDevice;
  folder: FolderOnDevice;
  onFolder: (path: string) => void;
  onFile: (path: string) => void;
}

export function Folder({ folder: { path, page }, ...rest }: FolderProps) {
  const { device, onFolder } = rest;
  return (
    <>
      <header className="flex flex-col gap-2 p-2">
        <h2 className="text-highlight font-medium break-all">{readable(path)}</h2>
        <div className="flex gap-2">
          <Button onClick={() => onFolder(pathIn(path, '..'))}>Up</Button>
          <Button onClick={() => onFolder(path)}>Reload</Button>
        </div>
        {page.variant === 'entries' && (
          <>
            <NewFolder device={device} folder={path} onMade={onFolder} />
            <Manage device={device} path={path} onMoved={(moved) => onFolder(moved ?? pathIn(path, '..'))} />
          </>
        )}
      </header>
      <Page folder={path} page={page} isFirst {...rest} />
    </>
  );
}

/**
 * The first page has no cursor, later ones bring the nextCursor of the page before. The options
 * must stay alike for both, or the pages would not continue one list.
 */
function listPage(deviceId: string, path: string, cursor: string | undefined, signal: AbortSignal) {
  // All there is: a folder that is called empty may be deleted.
  const everything = { recursive: false, includeHidden: true, respectGitignore: false };
  return fsList(deviceId, { path, ...everything, maxEntries: PAGE_ENTRIES, cursor }, signal);
}

interface PageProps extends Omit<FolderProps, 'folder'> {
  folder: string;
  page: FsListResult;
  isFirst?: boolean;
}

function Page({ folder, page, isFirst = false, ...rest }: PageProps) {
  // Each page keeps its own switch. If 450 entries came as 200, 200 and 50, the first two pages
  // would show More, and the last, without a cursor, nothing below its list.
  const [hasNext, setHasNext] = useState(false);
  if (page.variant !== 'entries') return <Problem text={REFUSALS[page.variant]} />;
  // Only for the first page: an empty later page does not mean that the folder is empty.
  if (isFirst && page.entries.length === 0) return <p className="text-muted p-3 text-center">This folder is empty.</p>;
  return (
    <>
      <ul aria-label="Entries" className="[contain-intrinsic-height:auto_6000px] [content-visibility:auto]">
        {page.entries.map((entry) => {
          // In /a, an entry path ending in /b gives b, and the click opens /a/b.
          const name = nameIn(entry.path);
          const isFolder = entry.fileType === 'directory';
          const open = isFolder ? rest.onFolder : rest.onFile;
          return (
            <li key={name}>
              <button
                type="button"
                className="h-tree-row text-primary hover:bg-surface-hover hover:text-highlight w-full truncate px-3 text-left"
                onClick={() => open(pathIn(folder, name))}
              >
                {readable(name)}
                {isFolder && '/'}
              </button>
            </li>
          );
        })}
      </ul>
      {page.nextCursor !== null &&
        (hasNext ? (
          <NextPage folder={folder} cursor={page.nextCursor} {...rest} />
        ) : (
          <Button className="m-2" onClick={() => setHasNext(true)}>
            More
          </Button>
        ))}
    </>
  );
}

function NextPage({ cursor, ...rest }: Omit<PageProps, 'page'> & { cursor: string }) {
  const { device, folder } = rest;
  // Depends only on what makes up the request, so that a redraw from above does not read this page
  // again and drop the pages below it.
  const read = useCallback(
    (signal: AbortSignal) => listPage(device.deviceId, folder, cursor, signal),
    [device.deviceId, folder, cursor],
  );
  return (
    <FromDevice device={device} read={read}>
      {(page) => <Page page={page} {...rest} />}
    </FromDevice>
  );
}

function NewFolder({ device, folder, onMade }: { device: VDevice; folder: string; onMade: (path: string) => void }) {
  const [name, setName] = useState('');
  const { isBusy, problem, change } = useChange(device);
  const make = () =>
    change(async () => {
      const path = pathIn(folder, name);
      const { variant } = await fsMkdir(device.deviceId, { path });
      // A refusal comes back as a text, success as null. onMade gets the joined path, so the new
      // folder is opened at once.
      if (variant === 'already_exists') return 'Something of this name is there already.';
      onMade(path);
      return null;
    });
  return (
    <form
      className="flex items-start gap-2"
      onSubmit={(event) => {
        event.preventDefault();
        // In /a an empty name would ask for /a/, the folder itself; while busy, Enter must not
        // send a second request.
        if (name && !isBusy) void make();
      }}
    >
      <TextField
        aria-label="New folder"
        placeholder="New folder"
        value={name}
        error={problem ?? undefined}
        onChange={(event) => setName(event.target.value)}
      />
      <Button type="submit" busy={isBusy}>
        Make
      </Button>
    </form>
  );
}
