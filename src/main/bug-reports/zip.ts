import { randomUUID } from 'node:crypto';
import { createWriteStream } from 'node:fs';
import { rename, rm } from 'node:fs/promises';
import { Readable } from 'node:stream';
import { pipeline } from 'node:stream/promises';
import { setImmediate } from 'node:timers/promises';
import { Zip, ZipDeflate } from 'fflate';

/** The content of each entry, by its name, in the order of the archive. */
export type BundleFiles = Map<string, Uint8Array>;

/** How much is compressed at a time. Between two pieces, this process can do other work. */
const PIECE_BYTES = 64 * 1024;

async function* pipeArchive(files: BundleFiles): AsyncGenerator<Uint8Array> {
  let output: Uint8Array[] = [];
  const archive = new Zip((error, chunk) => {
    if (error) throw error;
    output.push(chunk);
  });
  for (const [name, bytes] of files) {
    const entry = new ZipDeflate(name, { level: 9 });
    archive.add(entry);
    let at = 0;
    do {
      const piece = bytes.subarray(at, at + PIECE_BYTES);
      at += PIECE_BYTES;
      entry.push(piece, at >= bytes.length);
      yield* output;
      output = [];
      await setImmediate();
    } while (at < bytes.length);
  }
  archive.end();
  yield* output;
}

export async function zipToBuffer(files: BundleFiles): Promise<Buffer<ArrayBuffer>> {
  const chunks: Uint8Array[] = [];
  for await (const chunk of pipeArchive(files)) chunks.push(chunk);
  return Buffer.concat(chunks);
}

/** Writes an archive. An existing file is replaced only when the new one is complete. */
export async function writeZip(path: string, files: BundleFiles): Promise<void> {
  const partial = `${path}.${randomUUID()}.part`;
  try {
    await pipeline(Readable.from(pipeArchive(files)), createWriteStream(partial, { flags: 'wx' }));
    await rename(partial, path);
  } catch (error) {
    await rm(partial, { force: true });
    throw error;
  }
}
