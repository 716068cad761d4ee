import { trimTrailing } from './trim';

/** Paths of any device: both separators count, whatever system this client runs on. */
export const SEPARATORS = '/\\';

export function basename(path: string) {
  const trimmed = trimTrailing(path, SEPARATORS);
  return trimmed.slice(Math.max(trimmed.lastIndexOf('/'), trimmed.lastIndexOf('\\')) + 1);
}

export function dirLabel(path: string) {
  const name = basename(path);
  return name ? `${name}/` : path;
}

/** "~" counts as absolute: the device that owns the path knows where it leads. */
export function isAbsolutePath(path: string) {
  return /^(\/|~$|~\/|[A-Za-z]:[/\\])/.test(path);
}

export function joinPath(base: string, relative: string) {
  const parent = trimTrailing(base, SEPARATORS);
  // A leading backslash stays: on Linux, "\\a" is another file than "a". Windows takes it for one more separator.
  const rest = relative.replace(/^\.\/+/, '').replace(/^\/+/, '');
  if (rest) return `${parent}/${rest}`;
  const isRoot = isAbsolutePath(base) && !isAbsolutePath(parent);
  return isRoot ? base.slice(0, parent.length + 1) : parent;
}

/** Returns each name in the path, with the part of the path that leads to it. */
export function splitPathSegments(path: string) {
  return Array.from(path.matchAll(/[^/\\]+/g), ({ 0: name, index }) => ({
    name,
    path: path.slice(0, index + name.length),
  }));
}

/** Replaces the home folder at the beginning of a macOS or Linux path with "~". */
export function homeTilde(path: string) {
  return path.replace(/^\/(Users|home)\/[^/]+/, '~');
}

const MAX_DISPLAY_CHARS = 28;

/** Keeps the first name and as many of the last ones as there is room for. */
export function truncateMiddlePath(path: string) {
  const chars = [...path];
  if (chars.length <= MAX_DISPLAY_CHARS) return path;
  const names = path.split(/(?=[/\\])/);
  for (let gap = 2; gap < names.length; gap++) {
    const rest = names.slice(gap).join('');
    const short = `${names[0]}${rest[0]}…${rest}`;
    if ([...short].length <= MAX_DISPLAY_CHARS) return short;
  }
  return `${chars.slice(0, 8).join('')}…${chars.slice(9 - MAX_DISPLAY_CHARS).join('')}`;
}
