import { lstat, stat } from 'node:fs/promises';
import { type Sniff, sniffAt } from '../content-sniff';
import { type FileType, fileType, modifiedAt } from '../files';
import { flag, nullable, optional, record, text } from '../input';
import { defineOperation } from '../operation';
import { onDisk, pathBehindLinks, resolvePath } from '../paths';
import { readToken, settledStat } from '../read-token';
import { isMissing } from '../system-errors';

type Result =
  | {
      variant: 'stat';
      path: string;
      file_type: FileType;
      is_symlink: boolean;
      size_bytes: number;
      mtime_ns: number | null;
      read_token: string | null;
      sniff: Sniff | null;
      real_path?: string;
    }
  | { variant: 'not_found'; real_path?: string };

const fields = record({ path: text, sniff: optional(flag, false), links_below: nullable(text) });

export const fsStat3 = defineOperation({
  name: 'fs.stat',
  version: 3,
  input: fields,
  async run(input, { workdir }): Promise<Result> {
    const path = resolvePath(workdir, input.path);
    const folder = input.links_below;
    const real = folder !== null && (await pathBehindLinks(path, resolvePath(workdir, folder)));
    const behindLinks = real ? { real_path: real } : null; // clients that don't ask may not know this member
    try {
      const isSymlink = (await lstat(onDisk(path))).isSymbolicLink();
      const examine = () => stat(onDisk(path), { bigint: true });
      const isFile = (await examine()).isFile();
      const stats = await (isFile ? settledStat(examine) : examine());
      return {
        variant: 'stat',
        path,
        file_type: fileType(stats),
        is_symlink: isSymlink,
        size_bytes: Number(stats.size),
        mtime_ns: modifiedAt(stats),
        read_token: stats.isFile() ? readToken(stats) : null,
        sniff: input.sniff && stats.isFile() ? await sniffAt(path) : null,
        ...behindLinks,
      };
    } catch (error) {
      if (isMissing(error)) return { variant: 'not_found', ...behindLinks };
      throw error;
    }
  },
});
