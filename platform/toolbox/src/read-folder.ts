import type { Dirent } from 'node:fs';
import { readdir } from 'node:fs/promises';
import { nameFromBytes, onDisk } from './paths';

/** Returns all entries of a folder, sorted by name. */
export async function readFolder(path: string): Promise<Dirent[]> {
  let entries = await readdir(onDisk(path), { withFileTypes: true });
  // Reading names as bytes is slower, and only needed if some are not valid text.
  if (entries.some(({ name }) => name.includes('\ufffd'))) entries = await readOddNames(path);
  return entries.sort((a, b) => (a.name < b.name ? -1 : 1));
}

async function readOddNames(path: string): Promise<Dirent[]> {
  const entries = await readdir(onDisk(path), { withFileTypes: true, encoding: 'buffer' as BufferEncoding });
  for (const entry of entries) entry.name = nameFromBytes(entry.name as unknown as Buffer);
  return entries;
}
