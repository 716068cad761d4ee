import { lstat, rmdir } from 'node:fs/promises';
import { flag, nullable, optional, record, text } from '../input';
import { defineOperation } from '../operation';
import { isMissing, onDisk, refuseVitalFolder, resolvePath } from '../paths';
import { currentToken } from '../read-token';
import { remove } from '../remove';

type Result =
  | { variant: 'deleted'; path: string; was_dir: boolean }
  | { variant: 'stale_read'; current_token: string | null }
  | { variant: 'not_empty' | 'not_found' };

const fields = record({ path: text, expected_read_token: nullable(text), recursive: optional(flag, false) });

export const fsDelete1 = defineOperation({
  name: 'fs.delete',
  version: 1,
  input: fields,
  async run({ expected_read_token, ...input }, { workdir, signal }): Promise<Result> {
    const path = resolvePath(workdir, input.path);
    try {
      const was_dir = (await lstat(onDisk(path))).isDirectory();
      if (was_dir) await refuseVitalFolder(workdir, input.path);
      if (expected_read_token !== null) {
        const current_token = await currentToken(path);
        if (current_token !== expected_read_token) return { variant: 'stale_read', current_token };
      }
      if (was_dir && !input.recursive) await rmdir(onDisk(path));
      else await remove(path, signal);
      return { variant: 'deleted', path, was_dir };
    } catch (error) {
      if (isMissing(error)) return { variant: 'not_found' };
      const { code } = error as NodeJS.ErrnoException;
      if (!input.recursive && (code === 'ENOTEMPTY' || code === 'EEXIST')) return { variant: 'not_empty' };
      throw error;
    }
  },
});
