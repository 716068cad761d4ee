import { readdirSync, readFileSync, statSync, writeFileSync } from 'node:fs';
import { dirname, join, relative } from 'node:path';
import { promisify } from 'node:util';
import { zip } from 'fflate';

const UNIX = 3;

/** Archives a folder under its own name. What may be run stays so. */
export async function zipFolder(dir, path) {
  const files = {};
  for (const entry of readdirSync(dir, { withFileTypes: true, recursive: true })) {
    if (!entry.isFile()) continue;
    const file = join(entry.parentPath, entry.name);
    files[relative(dirname(dir), file)] = [readFileSync(file), { os: UNIX, attrs: statSync(file).mode << 16 }];
  }
  writeFileSync(path, await promisify(zip)(files, {}));
}
