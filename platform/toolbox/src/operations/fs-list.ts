import type { BigIntStats } from 'node:fs';
import { stat } from 'node:fs/promises';
import { examineAll, type FileType, fileType, modifiedAt } from '../files';
import { searchGlob } from '../glob';
import { flag, nullable, optional, record, text, whole } from '../input';
import { defineOperation, OperationError } from '../operation';
import { isWithin, listedPaths, onDisk, resolvePath } from '../paths';
import { isForbidden, isMissing } from '../system-errors';
import { type FoundEntry, walk } from '../walk';

/** Limits the entries of one answer, and so its memory. Further pages have the rest. */
const MOST_ENTRIES = 100_000;

interface ListEntry {
  path: string;
  is_symlink: boolean;
  file_type: FileType | null;
  mtime_ns: number | null;
  size_bytes: number | null;
}

type Result =
  | { variant: 'entries'; entries: ListEntry[]; next_cursor: string | null }
  | { variant: 'not_found' | 'not_a_directory' | 'permission_denied' };

const fields = record({
  path: text,
  cursor: nullable(text),
  include_hidden: optional(flag, false),
  max_entries: optional(whole(1), 10_000),
  pattern: nullable(text),
  recursive: optional(flag, true),
  respect_gitignore: optional(flag, true),
});

export const fsList2 = defineOperation({
  name: 'fs.list',
  version: 2,
  input: fields,
  async run(input, { workdir, signal }): Promise<Result> {
    const root = resolvePath(workdir, input.path);
    const after = input.cursor === null ? null : resolvePath(workdir, input.cursor);
    if (after !== null && !isWithin(root, after)) {
      throw new OperationError('invalid_input', '"cursor" does not lie in "path"');
    }
    const matches = input.pattern === null ? () => true : searchGlob(input.pattern);
    const most = Math.min(input.max_entries, MOST_ENTRIES);
    const page: FoundEntry[] = [];
    let more = false;
    try {
      if (!(await stat(onDisk(root))).isDirectory()) return { variant: 'not_a_directory' };
      const entries = walk(root, {
        recursive: input.recursive,
        includeHidden: input.include_hidden,
        respectIgnoreFiles: input.respect_gitignore,
        after,
        signal,
      });
      for await (const entry of entries) {
        if (!matches(entry.name)) continue;
        more = page.length === most;
        if (more) break;
        page.push(entry);
      }
    } catch (error) {
      if (isMissing(error)) return { variant: 'not_found' };
      if (isForbidden(error)) return { variant: 'permission_denied' };
      throw error;
    }
    const nameOf = listedPaths(workdir, root);
    const describe = ({ path, isSymlink }: FoundEntry, stats: BigIntStats | null): ListEntry => ({
      path: nameOf(path),
      is_symlink: isSymlink,
      file_type: stats && fileType(stats),
      mtime_ns: stats && modifiedAt(stats),
      size_bytes: stats && Number(stats.size),
    });
    const entries = await examineAll(page, describe, signal);
    return { variant: 'entries', entries, next_cursor: more ? (entries.at(-1)?.path ?? null) : null };
  },
});
