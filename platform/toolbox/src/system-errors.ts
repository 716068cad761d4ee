import { getSystemErrorMap } from 'node:util';

const MISSING = new Set(['ENOENT', 'ENOTDIR', 'ELOOP', 'ENAMETOOLONG']);

/** Whether an error says that nothing exists at a path. This includes a path through a file, and links in a circle. */
export function isMissing(error: unknown): boolean {
  return MISSING.has((error as NodeJS.ErrnoException).code ?? '');
}

/** For use with `catch`. Returns null if nothing exists at a path, and throws all other errors again. */
export function nullIfMissing(error: unknown): null {
  if (isMissing(error)) return null;
  throw error;
}

export function isForbidden(error: unknown): boolean {
  const { code } = error as NodeJS.ErrnoException;
  return code === 'EACCES' || code === 'EPERM';
}

const REASONS = new Map([
  ['ENOENT', 'A file or folder that this needs is missing.'],
  ['E2BIG', 'This is too long for one command.'],
  ['EACCES', 'You have no permission for this.'],
  ['EPERM', 'The system does not permit this.'],
  ['EROFS', 'The disk is read-only.'],
  ['ENOSPC', 'The disk is full.'],
  ['EDQUOT', 'Your share of the disk is used up.'],
  ['EFBIG', 'The disk holds no file of this size.'],
  ['EBUSY', 'The system or another program is using it.'],
  ['ENAMETOOLONG', 'The name is too long.'],
  ['EILSEQ', 'The disk holds no such name.'],
  ['EEXIST', 'There is something else of this name.'],
  ['ENOTEMPTY', 'Something was added to the folder meanwhile.'],
  ['ENOTDIR', 'A file stands where a folder is needed.'],
  ['EISDIR', 'A folder stands where a file is needed.'],
  ['ELOOP', 'The links on the way lead in a circle.'],
]);

/** Returns the reason of a system error, in words for the user; undefined for other errors. */
export function systemReason(error: unknown): string | undefined {
  const { code = '', errno } = (error ?? {}) as NodeJS.ErrnoException;
  const [, words] = getSystemErrorMap().get(errno ?? 0) ?? [];
  return REASONS.get(code) ?? (words && `The system could not do this: ${words}.`);
}
