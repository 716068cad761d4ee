import { stat } from 'node:fs/promises';
import { examineAll, type FileType, fileType } from '../files';
import { searchGlob } from '../glob';
import { flag, list, optional, record, text, whole } from '../input';
import { defineOperation } from '../operation';
import { listedPaths, onDisk, resolvePath } from '../paths';
import { isForbidden, isMissing } from '../system-errors';
import { type FoundEntry, walk } from '../walk';

type Result =
  | { variant: 'entries'; entries: { path: string; file_type: FileType | null }[]; truncated: boolean }
  | { variant: 'not_found' | 'not_a_directory' | 'permission_denied'; path: string };

const fields = record({
  path: text,
  pattern: text,
  max_entries: whole(1),
  include_hidden: optional(flag, false),
  prune: optional(list(text), []),
  respect_gitignore: optional(flag, true),
});

export const fsSearch1 = defineOperation({
  name: 'fs.search',
  version: 1,
  input: fields,
  async run(input, { workdir, signal }): Promise<Result> {
    const root = resolvePath(workdir, input.path);
    const matches = searchGlob(input.pattern);
    const found: FoundEntry[] = [];
    let truncated = false;
    try {
      if (!(await stat(onDisk(root))).isDirectory()) return { variant: 'not_a_directory', path: root };
      const entries = walk(root, {
        recursive: true,
        includeHidden: input.include_hidden,
        respectIgnoreFiles: input.respect_gitignore,
        prune: new Set(input.prune),
        signal,
      });
      for await (const entry of entries) {
        truncated = found.length === input.max_entries; // finding out if more entries match would need a longer search
        if (truncated) break;
        if (matches(entry.name)) found.push(entry);
      }
    } catch (error) {
      if (isMissing(error)) return { variant: 'not_found', path: root };
      if (isForbidden(error)) return { variant: 'permission_denied', path: root };
      throw error;
    }
    const nameOf = listedPaths(workdir, root);
    const entries = await examineAll(
      found,
      ({ path }, stats) => ({ path: nameOf(path), file_type: stats && fileType(stats) }),
      signal,
    );
    return { variant: 'entries', entries, truncated };
  },
});
