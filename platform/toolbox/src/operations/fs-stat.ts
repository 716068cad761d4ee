import { lstat, stat } from 'node:fs/promises';
import { type Sniff, sniffAt } from '../content-type';
import { type FileType, fileType, modifiedAt } from '../files';
import { flag, optional, record, text } from '../input';
import { defineOperation } from '../operation';
import { onDisk, realPath, resolvePath } from '../paths';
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
    }
  | { variant: 'not_found' };

const fields = record({ path: text, sniff: optional(flag, false) });

export const fsStat3 = defineOperation({
  name: 'fs.stat',
  version: 3,
  input: fields,
  async run(input, { workdir }): Promise<Result> {
    const path = resolvePath(workdir, input.path);
    try {
      const isSymlink = (await lstat(onDisk(path))).isSymbolicLink();
      const examine = () => stat(onDisk(path), { bigint: true });
      const isFile = (await examine()).isFile();
      const stats = await (isFile ? settledStat(examine) : examine());
      return {
        variant: 'stat',
        path: await realPath(path),
        file_type: fileType(stats),
        is_symlink: isSymlink,
        size_bytes: Number(stats.size),
        mtime_ns: modifiedAt(stats),
        read_token: stats.isFile() ? readToken(stats) : null,
        sniff: input.sniff && stats.isFile() ? await sniffAt(path) : null,
      };
    } catch (error) {
      if (isMissing(error)) return { variant: 'not_found' };
      throw error;
    }
  },
});
