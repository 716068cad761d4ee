import * as fs from 'node:fs/promises';
import { join } from 'node:path';

/** Bytes by name, for what is too large for the state. */
export interface Files {
  read(name: string): Promise<Uint8Array | null>;
  /** What is written is on the disk, whole, when this resolves. */
  write(name: string, bytes: Uint8Array): Promise<void>;
}

/** `place` is that of the state: a file, beside which the folder lies, or "memory". */
export function openFiles(place: string): Files {
  if (place === 'memory') {
    const files = new Map<string, Uint8Array>();
    return {
      read: async (name) => files.get(name) ?? null,
      write: async (name, bytes) => void files.set(name, bytes),
    };
  }
  const folder = `${place}.files`;
  return {
    read: (name) =>
      fs.readFile(join(folder, name)).catch((error) => {
        if (error.code === 'ENOENT') return null;
        throw error;
      }),
    async write(name, bytes) {
      await fs.mkdir(folder, { recursive: true, mode: 0o700 });
      const path = join(folder, name);
      await fs.writeFile(`${path}.next`, bytes, { mode: 0o600, flush: true });
      await fs.rename(`${path}.next`, path);
    },
  };
}
