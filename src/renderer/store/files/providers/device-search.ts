import { statusOf } from '@vorn/gateway-api/http-error';
import { classifyDeviceFsError } from '@vorn/toolbox-protocol/device-failure';
import { fsList, fsSearch } from '@vorn/toolbox-protocol/files';
import type { EntryKind, SearchOutcome } from '../outcomes';
import type { FileRef } from '../resource-ref';
import { unavailable } from './device-answers';
import type { SearchOptions } from './provider';

const EVERYTHING = { respectGitignore: false, includeHidden: true };

/** Finds the names that contain the query, in a folder and all below it. */
export async function searchDevice(
  { device, path }: FileRef,
  query: string,
  { limit: maxEntries, signal }: SearchOptions,
): Promise<SearchOutcome> {
  // Devices return paths that are absolute or relative to a folder of their own. One entry shows which it is here.
  const probe = await fsList(device, { path, ...EVERYTHING, recursive: false, maxEntries: 1 }, signal);
  if (probe.variant !== 'entries') return unavailable(probe.variant);
  const [first] = probe.entries;
  if (!first) return { kind: 'results', hits: [], truncated: false };
  const prefix = first.path.slice(0, first.path.lastIndexOf('/') + 1);

  const shape = { path, pattern: searchPattern(query), respectGitignore: true, includeHidden: true, maxEntries };
  try {
    const found = await fsSearch(device, { ...shape, prune: ['.git'] }, signal);
    if (found.variant !== 'entries') return unavailable(found.variant);
    return { kind: 'results', hits: searchHits(found.entries, prefix), truncated: found.truncated };
  } catch (error) {
    // Older devices and gateways don't have `fs.search`.
    if (classifyDeviceFsError(error) !== 'unsupported' && !isUnknownPath(error)) throw error;
  }
  const listed = await fsList(device, { ...shape, recursive: true }, signal);
  if (listed.variant !== 'entries') return unavailable(listed.variant);
  return { kind: 'results', hits: searchHits(listed.entries, prefix), truncated: listed.nextCursor !== null };
}

function isUnknownPath(error: unknown) {
  return statusOf(error) === 404 && (error as { code?: string }).code === 'NOT_FOUND';
}

/** A pattern for names that contain the query, in small letters or capitals. */
export function searchPattern(query: string): string {
  const parts = Array.from(query, (character) => {
    const [lower, upper] = [character.toLowerCase(), character.toUpperCase()];
    if (lower !== upper && [...lower].length === 1 && [...upper].length === 1) return `[${lower}${upper}]`;
    return '*?[]'.includes(character) ? `[${character}]` : character;
  });
  return `*${parts.join('')}*`;
}

function searchHits(entries: readonly { path: string; fileType: EntryKind | null }[], prefix: string) {
  return entries
    .filter(({ path }) => path.startsWith(prefix))
    .map(({ path, fileType }) => ({ path: path.slice(prefix.length), kind: fileType ?? 'other' }))
    .filter(({ path }) => !path.split('/').includes('.git'));
}
