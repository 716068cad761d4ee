import { joinPath, splitPathSegments } from '@vorn/gateway-api/paths';
import { typedPathTarget } from '../../store/files/file-targets';

/** What somebody has changed about the path that a bar shows. */
export interface PathEdit {
  /** So many names were removed from the end; one more than there are, and the root is gone too. */
  trim: number;
  /** What follows after those that are left. */
  typed: string;
  /** The highlighted entry of the menu, shown in place of the last typed name. */
  proposal: string | null;
  /** The whole path stands in the field, selected. */
  isAllSelected: boolean;
  /** A whole path was pasted: it means itself, and looks for nothing. */
  isPasted: boolean;
}

export const NO_EDIT: PathEdit = { trim: 0, typed: '', proposal: null, isAllSelected: false, isPasted: false };

/** Where an edit leads from the shown path. */
export function readEdit(path: string, kind: 'file' | 'directory', { trim, typed, proposal }: PathEdit) {
  const segments = splitPathSegments(path);
  // What is typed beside a file takes the place of its name.
  const isFileReplaced = kind === 'file' && trim === 0 && (typed !== '' || proposal !== null);
  const shown = segments.slice(0, Math.max(0, segments.length - (isFileReplaced ? 1 : trim)));
  const folder = kind === 'directory' ? path : (segments.at(-2)?.path ?? '/');
  /** Typed names begin here. */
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

/** As shells and file managers copy it, in quotes. */
export function unquote(text: string): string {
  const trimmed = text.trim();
  return /^(["']).+\1$/s.test(trimmed) ? trimmed.slice(1, -1) : trimmed;
}

export const spaced = (rel: string) => rel.replaceAll('/', ' / ');
export const unspaced = (text: string) => text.replaceAll(' / ', '/');
