import { mkdir, open, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { BenchRow } from './bench-row';
import { compareWithCommand } from './system-command';
import { withTemporaryFolder } from './temporary-folder';

const ENTRIES = 100_000;
const LOG_BYTES = 2_000_000_000;

/** Measures requests for a huge folder and a huge log on this machine, as the file screens make them. */
export default async function deviceFiles(): Promise<BenchRow[]> {
  return withTemporaryFolder(async (workdir) => {
    await fillFolder(join(workdir, 'folder'));
    await writeLog(join(workdir, 'log'));
    const list = { operation: 'fs.list', version: 2, workdir, input: { path: 'folder', recursive: false } };
    const tail = { operation: 'fs.read', version: 3, workdir, input: { path: 'log', line_offset: -200 } };
    return [
      compareWithCommand('first page of 100 000 entries', list, ['ls', 'folder']),
      compareWithCommand('last 200 lines of a 2 GB log', tail, ['tail', '-n', '200', 'log']),
    ];
  });
}

async function fillFolder(folder: string) {
  await mkdir(folder);
  for (let count = 0; count < ENTRIES; count += 1000) {
    const names = Array.from({ length: 1000 }, (_, index) => `entry ${count + index}.txt`);
    await Promise.all(names.map((name) => writeFile(join(folder, name), '')));
  }
}

/** Writes a log file that is a hole, except for its last lines. */
async function writeLog(path: string) {
  const log = await open(path, 'w');
  await log.write('2026-12-25T10:00:00.000Z something happened, and it took a while\n'.repeat(1000), LOG_BYTES);
  await log.close();
}
