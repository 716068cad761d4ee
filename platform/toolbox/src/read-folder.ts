import type { Dirent } from 'node:fs';
import { opendir } from 'node:fs/promises';
import { nameFromBytes, onDisk } from './paths';

export interface FolderPart {
  /** By name. */
  entries: Dirent[];
  /** More follow behind the last one. */
  cut: boolean;
}

/** However large the folder, no more entries than this are held and sorted at once. */
const MOST_HELD = 64 * 1024;
const PART = MOST_HELD / 4;
const CHUNK = 1024;

/** Reads the entries whose names are wanted; of a huge folder, the first of them by name. */
export async function readFolder(
  path: string,
  wants: (name: string) => boolean,
  signal: AbortSignal,
  encoding: 'utf8' | 'buffer' = 'utf8',
): Promise<FolderPart> {
  const entries: Dirent[] = [];
  let end: string | null = null;
  const options = { bufferSize: CHUNK, encoding: encoding as BufferEncoding };
  for await (const entry of await opendir(onDisk(path) as string, options)) {
    signal.throwIfAborted();
    if (encoding === 'buffer') entry.name = nameFromBytes(entry.name as unknown as Buffer);
    else if (entry.name.includes('\ufffd')) return readFolder(path, wants, signal, 'buffer');
    if (!wants(entry.name) || (end !== null && entry.name > end)) continue;
    entries.push(entry);
    if (entries.length < MOST_HELD) continue;
    sortByName(entries);
    entries.length = PART;
    end = entries.at(-1)?.name ?? null;
  }
  return { entries: sortByName(entries), cut: end !== null };
}

function sortByName(entries: Dirent[]): Dirent[] {
  return entries.sort((a, b) => (a.name < b.name ? -1 : 1));
}
