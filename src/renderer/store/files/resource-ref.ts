import { SEPARATORS } from '@vorn/gateway-api/paths';
import { trimTrailing } from '@vorn/gateway-api/trim';
import { deviceOrHere } from '../devices/this-machine';
import { parentPath } from './file-targets';

export interface FileRef {
  scheme: 'file';
  /** Null for this machine; never its own id. */
  device: string | null;
  /** The path of a file or folder. */
  path: string;
}

export interface BlobResourceRef {
  scheme: 'blob';
  id: string;
}

export interface MemoryRef {
  scheme: 'memory';
  path: string;
}

/** Identifies something that a view can read. */
export type ResourceRef = FileRef | BlobResourceRef | MemoryRef;

export const fileRef = (device: string | null | undefined, path: string): FileRef => ({
  scheme: 'file',
  device: deviceOrHere(device),
  path,
});
export const blobRef = (id: string): BlobResourceRef => ({ scheme: 'blob', id });
export const memoryRef = (path: string): MemoryRef => ({ scheme: 'memory', path });

/** Returns the key of a resource. Paths are not resolved: "~/a" and "/home/ada/a" have different keys. */
export function refKey(ref: ResourceRef): string {
  switch (ref.scheme) {
    case 'file':
      return `file://${ref.device ?? 'local'}/${ref.path}`;
    case 'blob':
      return `blob://${ref.id}`;
    case 'memory':
      return `memory://${ref.path}`;
  }
}

/** The folder that holds a file or folder. */
export function parentRef(ref: ResourceRef): FileRef | null {
  const path = ref.scheme === 'file' ? parentPath(ref.path) : null;
  return ref.scheme === 'file' && path !== null ? { ...ref, path } : null;
}

/** Whether a file or folder lies in a folder, however deep. */
export function isBelow(folder: FileRef, ref: ResourceRef): boolean {
  if (ref.scheme !== 'file' || ref.device !== folder.device) return false;
  const top = trimTrailing(folder.path, SEPARATORS);
  return (
    ref.path.length > top.length + 1 && ref.path.startsWith(top) && SEPARATORS.includes(ref.path[top.length] ?? '')
  );
}

/** A file or folder that has got another path, with all that lies in it. */
export interface Move {
  from: FileRef;
  to: string;
}

/** Returns the path that a file or folder has after the move. Null if it was not moved. */
export function pathAfter({ from, to }: Move, ref: FileRef): string | null {
  if (refKey(ref) === refKey(from)) return to;
  return isBelow(from, ref) ? to + ref.path.slice(trimTrailing(from.path, SEPARATORS).length) : null;
}
