import { basename, joinPath } from '@vorn/gateway-api/paths';
import { fsDelete, fsMkdir, fsRename } from '@vorn/toolbox-protocol/files';
import { useStore } from '../../store/app-store';
import { withoutSaves } from '../../store/files/editing/editor-sessions';
import { fileStore } from '../../store/files/file-store';
import type { FileRef } from '../../store/files/resource-ref';
import { logHttpError } from '../../store/gateway/log-http-error';
import { followMove } from '../../store/side-panel/follow-move';
import { readableName } from '../readable-name';

// Each function returns whether it worked, and shows a toast if not. `device` is the id of the device that writes. It
// is needed for this machine, too, although the refs of its files have none. After an error, the folder is read again as
// well: the device may have done its work, and only the answer got lost.

interface Entry {
  ref: FileRef;
  isFolder: boolean;
  /** The folder that holds it. */
  folder: FileRef;
}

const SEPARATOR_RE = /[/\\]/;
const isNoName = (name: string) => name === '' || name === '.' || name === '..';

export async function renameEntry(device: string, { ref, isFolder, folder }: Entry, name: string): Promise<boolean> {
  const fail = failureOf("Couldn't rename");
  if (isNoName(name) || SEPARATOR_RE.test(name)) return fail('Invalid name');
  const old = readableName(basename(ref.path));
  const destination = joinPath(folder.path, name);
  try {
    // A save meanwhile would make a new file of the old name.
    const variant = await withoutSaves(ref, async () => {
      const result = await fsRename(device, { source: ref.path, destination });
      if (result.variant === 'renamed') followMove({ from: ref, to: destination });
      return result.variant;
    });
    if (variant === 'destination_exists') return fail(`${readableName(name)} already exists`);
    await readAgain(ref, folder, isFolder);
    return variant === 'renamed' || fail(old);
  } catch (error) {
    void readAgain(ref, folder);
    return fail(old, error);
  }
}

/** A name like "a/b" makes several folders. */
export async function createFolder(device: string, folder: FileRef, name: string): Promise<boolean> {
  const fail = failureOf("Couldn't create folder");
  if (name.split(SEPARATOR_RE).some(isNoName)) return fail('Invalid name');
  const path = joinPath(folder.path, name);
  try {
    const { variant } = await fsMkdir(device, { path });
    if (variant === 'already_exists') return fail(`${readableName(name)} already exists`);
    await readAgain({ ...folder, path }, folder);
    void fileStore().fetch({ ...folder, path }, 'dir'); // the user opens a new folder next
    return true;
  } catch (error) {
    void readAgain({ ...folder, path }, folder);
    return fail(readableName(basename(path)), error);
  }
}

export async function deleteEntry(device: string, { ref, isFolder, folder }: Entry): Promise<boolean> {
  const fail = failureOf("Couldn't delete");
  const name = readableName(basename(ref.path));
  try {
    // A save meanwhile would bring the file back.
    const { variant } = await withoutSaves(ref, () => fsDelete(device, { path: ref.path, recursive: isFolder }));
    if (variant !== 'deleted' && variant !== 'not_found') return fail(name);
    await readAgain(ref, folder, isFolder);
    return true;
  } catch (error) {
    void readAgain(ref, folder);
    return fail(name, error);
  }
}

async function readAgain(changed: FileRef, folder: FileRef, subtree = false) {
  fileStore().invalidate(changed, { subtree });
  await fileStore().fetch(folder, 'dir'); // a failure shows in the tree
}

const failureOf = (title: string) => (description: string, error?: unknown) => {
  if (error) logHttpError('files', error);
  useStore.getState().addToast({ type: 'error', title, description });
  return false;
};
