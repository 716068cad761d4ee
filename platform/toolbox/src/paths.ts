import { isUtf8 } from 'node:buffer';
import { realpath } from 'node:fs/promises';
import { homedir } from 'node:os';
import { basename, isAbsolute, relative, resolve, sep } from 'node:path';
import { OperationError } from './operation';

/** The absolute path that `path` names for a caller working in `workdir`. */
export function resolvePath(workdir: string, path: string): string {
  if (path.includes('\0')) throw new OperationError('invalid_input', 'A path cannot hold a null character');
  return resolve(homedir(), fromHome(workdir), fromHome(path));
}

function fromHome(path: string): string {
  return path === '~' || /^~[/\\]/.test(path) ? homedir() + path.slice(1) : path;
}

/** How a listing of `root` names its entries: from `workdir` when the root lies in it, else absolute. */
export function listedPaths(workdir: string, root: string): (path: string) => string {
  const folder = resolvePath('~', workdir);
  if (!isWithin(folder, root)) return (path) => path.replaceAll(sep, '/');
  return (path) => {
    const way = pathBelow(folder, path);
    return way === fromHome(way) ? way : `./${way}`; // an entry named "~" is not the home folder
  };
}

/** True for the folder itself and all that lies in it. */
export function isWithin(folder: string, path: string): boolean {
  const way = relative(folder, path);
  return way !== '..' && !way.startsWith(`..${sep}`) && !isAbsolute(way);
}

/** The way from a folder to a path that lies in it, with "/" on every system. */
export function pathBelow(folder: string, path: string): string {
  return path.slice(folder.endsWith(sep) ? folder.length : folder.length + 1).replaceAll(sep, '/');
}

/**
 * Keeps an empty or dotted path from taking away what everything else lies in. The home folder stays whatever the path;
 * the working folder, and one that it lies in, goes only when it is called by its name.
 */
export async function refuseVitalFolder(workdir: string, path: string): Promise<void> {
  const folder = resolvePath(workdir, path);
  const holds = async (inner: string) => isWithin(await realPath(folder), await realPath(inner));
  const isNamed = basename(path) === basename(folder);
  if ((await holds(homedir())) || (!isNamed && (await holds(resolvePath('~', workdir))))) {
    throw new OperationError('refused', `"${folder}" must stay where it is.`);
  }
}

/** Without links; a path that leads nowhere stays as it is. */
async function realPath(path: string): Promise<string> {
  return realpath(onDisk(path), 'buffer').then(nameFromBytes, () => path);
}

// A file name on Linux is any bytes. One that is not UTF-8 travels with each odd byte as a lone surrogate
// (0xFF as U+DCFF), which no valid name holds, so that every path from a listing can be sent back and opened.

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

/** The path in the form that file functions need to find it. */
export function onDisk(path: string): string | Buffer {
  if (path.isWellFormed()) return path;
  const pieces = path.split(/([\udc80-\udcff])/u);
  return Buffer.concat(
    pieces.map((piece, index) => (index % 2 ? Buffer.of(piece.charCodeAt(0) - 0xdc00) : Buffer.from(piece))),
  );
}
