import { joinPath, splitPathSegments } from '@vorn/gateway-api/paths';
import { typedPathTarget } from '../../store/files/file-targets';

/** What the user has changed about the path on show. */
export interface PathEdit {
  /** How many names were removed from the end. One more than the path has removes the root, too. */
  trim: number;
  /** What was typed after the names that are left. */
  typed: string;
  /** The highlighted entry of the menu, shown in place of the last typed name. */
  proposal: string | null;
  /** The whole path stands in the field, selected. */
  isAllSelected: boolean;
  /** A whole path was pasted. It is opened as it stands, without a search. */
  isPasted: boolean;
}

export const NO_EDIT: PathEdit = { trim: 0, typed: '', proposal: null, isAllSelected: false, isPasted: false };

/** Returns what an edit makes of the path on show. */
export function readEdit(path: string, kind: 'file' | 'directory', { trim, typed, proposal }: PathEdit) {
  const segments = splitPathSegments(path);
  // Text that is typed after the path of a file replaces the file's name.
  const isFileReplaced = kind === 'file' && trim === 0 && (typed !== '' || proposal !== null);
  const shown = segments.slice(0, Math.max(0, segments.length - (isFileReplaced ? 1 : trim)));
  const folder = kind === 'directory' ? path : (segments.at(-2)?.path ?? '/');
  /** The folder in which the typed names begin. */
  const root = trim === 0 ? folder : (shown.at(-1)?.path ?? '/');
  const base = typed.slice(0, typed.lastIndexOf('/') + 1);
  return {
    segments,
    shown,
    isFileReplaced,
    isRootCleared: trim > segments.length,
    root,
    /** The typed folders, with the last "/". */
    base,
    leaf: typed.slice(base.length),
    /** The folder in which the last typed name is looked for. */
    typedRoot: (base && typedPathTarget(root, base)?.path) || root,
  };
}

export const typedPath = (root: string, typed: string) => typedPathTarget(root, typed)?.path ?? joinPath(root, typed);

/** Removes the quotes in which shells and file managers copy paths. */
export function unquote(text: string): string {
  const trimmed = text.trim();
  return /^(["']).+\1$/s.test(trimmed) ? trimmed.slice(1, -1) : trimmed;
}

export const spaced = (rel: string) => rel.replaceAll('/', ' / ');
export const unspaced = (text: string) => text.replaceAll(' / ', '/');

/** Returns a path as it is written from the home folder, "~". Null for one that leads out of it. */
export function confineToHome(path: string, homePath: string): string | null {
  if (path.split('/').includes('..')) return null;
  if (path === homePath) return '~';
  if (path.startsWith(`${homePath}/`)) return `~${path.slice(homePath.length)}`;
  return path === '~' || path.startsWith('~/') ? path : null;
}
