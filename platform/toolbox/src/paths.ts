import { isUtf8 } from 'node:buffer';
import { realpath } from 'node:fs/promises';
import { homedir } from 'node:os';
import { basename, isAbsolute, relative, resolve, sep } from 'node:path';
import { OperationError } from './operation';

/** Returns the absolute path for `path`, which can be relative to `workdir`. */
export function resolvePath(workdir: string, path: string): string {
  if (path.includes('\0')) throw new OperationError('invalid_input', 'A path cannot hold a null character');
  return resolve(homedir(), fromHome(workdir), fromHome(path));
}

function fromHome(path: string): string {
  return path === '~' || /^~[/\\]/.test(path) ? homedir() + path.slice(1) : path;
}

/**
 * Returns a function that names the entries of a listing. Their paths are relative to `workdir` if it contains `root`,
 * else absolute.
 */
export function listedPaths(workdir: string, root: string): (path: string) => string {
  const folder = resolvePath('~', workdir);
  if (!isWithin(folder, root)) return (path) => path.replaceAll(sep, '/');
  return (path) => {
    const way = pathBelow(folder, path);
    return way === fromHome(way) ? way : `./${way}`; // an entry named "~" would look like the home folder
  };
}

/** Whether a path is the folder itself or lies in it. */
export function isWithin(folder: string, path: string): boolean {
  const way = relative(folder, path);
  return way !== '..' && !way.startsWith(`..${sep}`) && !isAbsolute(way);
}

/** Returns the path of an entry relative to its folder, with "/" on every system. */
export function pathBelow(folder: string, path: string): string {
  return path.slice(folder.endsWith(sep) ? folder.length : folder.length + 1).replaceAll(sep, '/');
}

/**
 * Throws if a path stands for a folder that must not be deleted or moved, so that an empty or dotted path can't destroy
 * everything. The home folder and those that contain it are always refused. The working folder and those that contain
 * it are refused unless the path ends with the folder's name.
 */
export async function refuseVitalFolder(workdir: string, path: string): Promise<void> {
  const folder = resolvePath(workdir, path);
  const holds = async (inner: string) => isWithin(await realPath(folder), await realPath(inner));
  const isNamed = basename(path) === basename(folder);
  if ((await holds(homedir())) || (!isNamed && (await holds(resolvePath('~', workdir))))) {
    throw new OperationError('refused', `"${folder}" must stay where it is.`);
  }
}

/** Returns the path without links; as it is if it leads nowhere. */
export async function realPath(path: string): Promise<string> {
  return realpath(onDisk(path), 'buffer').then(nameFromBytes, () => path);
}

// On Linux, a file name can consist of any bytes. If it isn't valid UTF-8, each odd byte becomes a lone surrogate (0xFF
// becomes U+DCFF). No valid name contains these, so every path from a listing can be sent back and opened.

export function nameFromBytes(bytes: Buffer): string {
  if (isUtf8(bytes)) return bytes.toString();
  let name = '';
  for (let at = 0; at < bytes.length; ) {
    const length = [1, 2, 3, 4].find((size) => at + size <= bytes.length && isUtf8(bytes.subarray(at, at + size)));
    name += length ? bytes.toString('utf8', at, at + length) : String.fromCharCode(0xdc00 + (bytes[at] as number));
    at += length ?? 1;
  }
  return name;
}

/** Returns a path in the form that Node's file functions need. */
export function onDisk(path: string): string | Buffer {
  if (path.isWellFormed()) return path;
  const pieces = path.split(/([\udc80-\udcff])/u);
  return Buffer.concat(
    pieces.map((piece, index) => (index % 2 ? Buffer.of(piece.charCodeAt(0) - 0xdc00) : Buffer.from(piece))),
  );
}
