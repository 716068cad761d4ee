import { readdirSync, readFileSync, statSync, writeFileSync } from 'node:fs';
import { basename, join } from 'node:path';
import { promisify } from 'node:util';
import { zip } from 'fflate';

const UNIX = 3;

/** Archives a folder under its own name. Programs stay executable. */
export async function zipFolder(dir, path, mtime) {
  const files = {};
  for (const name of readdirSync(dir, { recursive: true }).sort()) {
    const file = join(dir, name);
    const stat = statSync(file);
    if (stat.isFile()) files[join(basename(dir), name)] = [readFileSync(file), { os: UNIX, attrs: stat.mode << 16 }];
  }
  writeFileSync(path, await promisify(zip)(files, { mtime }));
}
