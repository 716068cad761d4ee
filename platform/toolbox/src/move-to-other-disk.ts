import { execFile } from 'node:child_process';
import { cp, lstat, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { withDraft } from './drafts';
import { moveToFreeName } from './move';
import { OperationError } from './operation';
import { onDisk } from './paths';
import { readFolder } from './read-folder';
import { readToken } from './read-token';
import { systemReason } from './system-errors';

const run = promisify(execFile);

/** Copies beside the new name, gives the copy that name if it is free, and only then removes the original. */
export async function moveToOtherDisk(source: string, destination: string, signal: AbortSignal): Promise<boolean> {
  const state = await stateOf(source);
  const isThere = await withDraft(destination, async (draft) => {
    await copy(source, draft, signal);
    if ((await stateOf(source)) !== state) {
      throw new OperationError('refused', 'It was changed while it was being moved. Try again.');
    }
    return moveToFreeName(draft, destination);
  });
  if (!isThere) return false;
  try {
    await rm(onDisk(source), { recursive: true });
  } catch (error) {
    const reason = systemReason(error) ?? String(error);
    throw new OperationError(
      'refused',
      `"${destination}" is complete, but the original could not be removed. ${reason}`,
    );
  }
  return true;
}

/** Differs as soon as the file or folder, or anything in it, has changed. */
async function stateOf(path: string): Promise<string> {
  const stats = await lstat(onDisk(path), { bigint: true });
  const entries = stats.isDirectory() ? await readFolder(path) : [];
  const inner = await Promise.all(entries.map(({ name }) => stateOf(join(path, name))));
  return [readToken(stats), ...inner].join();
}

/** The system's own program keeps owners, links, holes and odd names, which the one of Node.js does not. */
async function copy(source: string, draft: string, signal: AbortSignal): Promise<void> {
  if (process.platform === 'win32') {
    await cp(source, draft, { recursive: true, preserveTimestamps: true, verbatimSymlinks: true });
    return;
  }
  if (!source.isWellFormed() || !draft.isWellFormed()) {
    throw new OperationError('refused', 'A name that is not valid text cannot be moved to another disk.');
  }
  await run('cp', ['-a', source, draft], { signal }).catch((error) => {
    const [reason] = String(error.stderr ?? error).match(/[^:\n]*$/m) ?? [];
    throw signal.aborted ? error : new OperationError('refused', `Copying failed:${reason}.`);
  });
}
