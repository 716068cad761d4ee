import type { Stats } from 'node:fs';
import { lstat, rename, stat } from 'node:fs/promises';
import { basename, dirname } from 'node:path';
import { record, text } from '../input';
import { moveToFreeName } from '../move';
import { moveToOtherDisk } from '../move-to-other-disk';
import { defineOperation, OperationError } from '../operation';
import { isMissing, isWithin, onDisk, realPath, refuseVitalFolder, resolvePath } from '../paths';
import { readFolder } from '../read-folder';

type Result =
  { variant: 'renamed'; source: string; destination: string } | { variant: 'not_found' | 'destination_exists' };

const fields = record({ source: text, destination: text });

export const fsRename1 = defineOperation({
  name: 'fs.rename',
  version: 1,
  input: fields,
  async run(input, { workdir, signal }): Promise<Result> {
    const source = resolvePath(workdir, input.source);
    const destination = resolvePath(workdir, input.destination);
    const stats = await examine(source);
    if (!stats) return { variant: 'not_found' };
    const parent = dirname(destination);
    if (!(await stat(onDisk(parent)).catch(() => null))?.isDirectory()) {
      throw new OperationError('refused', `There is no folder "${parent}".`);
    }
    if (stats.isDirectory()) {
      await refuseVitalFolder(workdir, input.source);
      if (isWithin(await realPath(source), await realPath(parent))) {
        throw new OperationError('refused', 'A folder cannot be moved into itself.');
      }
    }
    if (await isOtherSpelling(stats, destination, signal)) await rename(onDisk(source), onDisk(destination));
    else if (!(await move(source, destination, signal))) return { variant: 'destination_exists' };
    return { variant: 'renamed', source, destination };
  },
});

async function examine(path: string): Promise<Stats | null> {
  return lstat(onDisk(path)).catch((error) => {
    if (isMissing(error)) return null;
    throw error;
  });
}

/** Where case does not count, "readme" is found as "README" too, but the folder lists it under its own name alone. */
async function isOtherSpelling(source: Stats, destination: string, signal: AbortSignal): Promise<boolean> {
  const there = await examine(destination);
  if (there?.ino !== source.ino || there.dev !== source.dev) return false;
  const name = basename(destination);
  return (await readFolder(dirname(destination), (listed) => listed === name, signal)).entries.length === 0;
}

async function move(source: string, destination: string, signal: AbortSignal): Promise<boolean> {
  try {
    return await moveToFreeName(source, destination);
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'EXDEV') return moveToOtherDisk(source, destination, signal);
    throw error;
  }
}
