import { execFile } from 'node:child_process';
import { cp, lstat, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { moveToFreeName } from './move';
import { OperationError } from './operation';
import { onDisk } from './paths';
import { readFolder } from './read-folder';
import { readToken } from './read-token';
import { systemReason } from './system-errors';
import { withDraft } from './temporary-files';

const run = promisify(execFile);

/**
 * Copies a file or folder to the other disk, and then removes the original. The copy gets its final name only when it
 * is complete. Returns false if that name is taken.
 */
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

/** Returns a text that changes with the file or folder, and with anything in it. */
async function stateOf(path: string): Promise<string> {
  const stats = await lstat(onDisk(path), { bigint: true });
  const entries = stats.isDirectory() ? await readFolder(path) : [];
  const inner = await Promise.all(entries.map(({ name }) => stateOf(join(path, name))));
  return [readToken(stats), ...inner].join();
}

/** Uses the system's `cp`, which keeps owners, links, sparse files and unusual names. Node's own function doesn't. */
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
