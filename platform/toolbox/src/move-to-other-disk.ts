import { execFile } from 'node:child_process';
import { cp, rm } from 'node:fs/promises';
import { promisify } from 'node:util';
import { draftBeside } from './files';
import { moveToFreeName } from './move';
import { OperationError } from './operation';
import { onDisk } from './paths';
import { refusalReason } from './refusal';

const run = promisify(execFile);

/** Copies beside the new name, gives the copy that name if it is free, and only then removes the original. */
export async function moveToOtherDisk(source: string, destination: string, signal: AbortSignal): Promise<boolean> {
  const draft = draftBeside(destination);
  try {
    await copy(source, draft, signal);
    if (!(await moveToFreeName(draft, destination))) return false;
  } finally {
    await rm(onDisk(draft), { recursive: true, force: true });
  }
  try {
    await rm(onDisk(source), { recursive: true });
  } catch (error) {
    const reason = refusalReason(error) ?? String(error);
    throw new OperationError(
      'refused',
      `"${destination}" is complete, but the original could not be removed. ${reason}`,
    );
  }
  return true;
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
