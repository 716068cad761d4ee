import { rename } from 'node:fs/promises';
import { basename, dirname } from 'node:path';
import { entryAt, isFolder } from '../files';
import { record, text } from '../input';
import { moveToFreeName } from '../move';
import { moveToOtherDisk } from '../move-to-other-disk';
import { defineOperation, OperationError } from '../operation';
import { onDisk, refuseVitalFolder, resolvePath } from '../paths';
import { readFolder } from '../read-folder';
import { noteMade, wasMade } from '../repeats';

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
    const stats = await entryAt(source);
    if (!stats) {
      const isDone = wasMade('fs.rename', source, destination);
      return isDone ? { variant: 'renamed', source, destination } : { variant: 'not_found' };
    }
    const parent = dirname(destination);
    if (!(await isFolder(parent))) throw new OperationError('refused', `There is no folder "${parent}".`);
    if (stats.isDirectory()) await refuseVitalFolder(workdir, input.source);
    if (await isOtherSpelling(source, destination)) await rename(onDisk(source), onDisk(destination));
    else if (!(await move(source, destination, signal))) return { variant: 'destination_exists' };
    noteMade('fs.rename', source, destination);
    return { variant: 'renamed', source, destination };
  },
});

/**
 * Whether two names differ only in their case and stand for the same file. On such a disk, "README" also finds
 * "readme", but the folder lists only the real name.
 */
async function isOtherSpelling(source: string, destination: string): Promise<boolean> {
  const folder = dirname(destination);
  const name = basename(destination);
  const isAlike = dirname(source) === folder && withoutCase(basename(source)) === withoutCase(name);
  if (!isAlike || !(await entryAt(destination))) return false;
  return (await readFolder(folder)).every((listed) => listed.name !== name);
}

const withoutCase = (name: string) => name.normalize().toLowerCase();

async function move(source: string, destination: string, signal: AbortSignal): Promise<boolean> {
  try {
    return await moveToFreeName(source, destination);
  } catch (error) {
    const { code } = error as NodeJS.ErrnoException;
    if (code === 'EXDEV') return moveToOtherDisk(source, destination, signal);
    if (code === 'EINVAL') throw new OperationError('refused', 'A folder cannot be moved into itself.');
    throw error;
  }
}
