import type { Dirent } from 'node:fs';
import { opendir } from 'node:fs/promises';
import { nameFromBytes, onDisk } from './paths';

export interface FolderPart {
  /** By name. */
  entries: Dirent[];
  /** More follow behind the last one. */
  cut: boolean;
}

/** Names as bytes take longer, and are needed only where some are no valid text. */
type Encoding = 'utf8' | 'buffer';

/** However large the folder, no more entries than this are held and sorted at once: few for a quick first part. */
const FIRST_HELD = 24 * 1024;
const MOST_HELD = 256 * 1024;
const CHUNK = 2048;

/** Reads the entries whose names are wanted; of a huge folder, the first of them by name. */
export function readFolder(path: string, wants: (name: string) => boolean, signal: AbortSignal): Promise<FolderPart> {
  return readPart(path, wants, signal, FIRST_HELD);
}

/** Reads what follows a part. Each time the whole folder is gone through again, so the parts grow. */
export function readOn(path: string, { entries }: FolderPart, signal: AbortSignal): Promise<FolderPart> {
  const last = entries.at(-1)?.name ?? '';
  return readPart(path, (name) => name > last, signal, Math.min(entries.length * 4, MOST_HELD));
}

async function readPart(
  path: string,
  wants: (name: string) => boolean,
  signal: AbortSignal,
  most: number,
  encoding: Encoding = 'utf8',
): Promise<FolderPart> {
  const entries: Dirent[] = [];
  let end: string | null = null;
  for await (const chunk of readChunks(path, encoding)) {
    signal.throwIfAborted();
    const hasOddName = encoding === 'utf8' && chunk.some(({ name }) => name.includes('\ufffd'));
    if (hasOddName) return readPart(path, wants, signal, most, 'buffer');
    for (const entry of chunk) if (wants(entry.name) && (end === null || entry.name <= end)) entries.push(entry);
    if (entries.length < most) continue;
    sortByName(entries);
    entries.length = most / 2;
    end = entries.at(-1)?.name ?? null;
  }
  return { entries: sortByName(entries), cut: end !== null };
}

/** In the folder's own order. */
async function* readChunks(path: string, encoding: Encoding): AsyncGenerator<Dirent[]> {
  const options = { bufferSize: CHUNK, encoding: encoding as BufferEncoding };
  const folder = await opendir(onDisk(path) as string, options);
  try {
    for (let first = await folder.read(); first; first = await folder.read()) {
      const chunk = [first];
      // the rest came along with the first, and to wait for each would take twice the time
      for (let next = folder.readSync(); next; next = chunk.length < CHUNK ? folder.readSync() : null) chunk.push(next);
      if (encoding === 'buffer') for (const entry of chunk) entry.name = nameFromBytes(entry.name as unknown as Buffer);
      yield chunk;
    }
  } finally {
    await folder.close();
  }
}

function sortByName(entries: Dirent[]): Dirent[] {
  return entries.sort((a, b) => (a.name < b.name ? -1 : 1));
}
