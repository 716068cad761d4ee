const REASONS = new Map([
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

/** Says why the system refuses something, for the user; undefined when this is no refusal but a fault. */
export function refusalReason(error: unknown): string | undefined {
  return REASONS.get((error as NodeJS.ErrnoException | null)?.code ?? '');
}
