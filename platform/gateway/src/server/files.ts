import { rmSync } from 'node:fs';
import * as fs from 'node:fs/promises';
import { join } from 'node:path';
import { Readable } from 'node:stream';
import { buffer } from 'node:stream/consumers';

/** Named files, for data that is too large for the state. */
export interface Files {
  read(name: string): Promise<Readable | null>;
  /** Resolves to the size once the whole file is on the disk. If it fails, no part of the file is left. */
  write(name: string, bytes: AsyncIterable<Uint8Array>): Promise<number>;
}

/** `place` is that of the state: a file, next to which a folder is made, or "memory". */
export function openFiles(place: string): Files {
  if (place === 'memory') {
    const files = new Map<string, Buffer>();
    return {
      read: async (name) => {
        const bytes = files.get(name);
        return bytes ? Readable.from([bytes]) : null;
      },
      async write(name, bytes) {
        const all = await buffer(bytes);
        files.set(name, all);
        return all.length;
      },
    };
  }
  const folder = `${place}.files`;
  const unfinished = join(folder, 'unfinished');
  rmSync(unfinished, { recursive: true, force: true }); // left over if the gateway was killed
  return {
    async read(name) {
      try {
        return (await fs.open(join(folder, name))).createReadStream();
      } catch (error) {
        if ((error as NodeJS.ErrnoException).code === 'ENOENT') return null;
        throw error;
      }
    },
    async write(name, bytes) {
      await fs.mkdir(unfinished, { recursive: true, mode: 0o700 });
      const path = join(unfinished, name);
      try {
        await fs.writeFile(path, bytes, { mode: 0o600, flush: true });
        const { size } = await fs.stat(path);
        await fs.rename(path, join(folder, name));
        return size;
      } catch (error) {
        await fs.rm(path, { force: true });
        throw error;
      }
    },
  };
}
