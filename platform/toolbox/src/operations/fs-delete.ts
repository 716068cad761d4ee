import { rm, rmdir } from 'node:fs/promises';
import { entryAt } from '../files';
import { flag, nullable, optional, record, text } from '../input';
import { defineOperation } from '../operation';
import { onDisk, refuseVitalFolder, resolvePath } from '../paths';
import { currentToken } from '../read-token';

type Result =
  | { variant: 'deleted'; path: string; was_dir: boolean }
  | { variant: 'stale_read'; current_token: string | null }
  | { variant: 'not_empty' | 'not_found' };

const fields = record({ path: text, expected_read_token: nullable(text), recursive: optional(flag, false) });

export const fsDelete1 = defineOperation({
  name: 'fs.delete',
  version: 1,
  input: fields,
  async run({ expected_read_token, ...input }, { workdir }): Promise<Result> {
    const path = resolvePath(workdir, input.path);
    const stats = await entryAt(path);
    if (!stats) return { variant: 'not_found' };
    const was_dir = stats.isDirectory();
    if (was_dir) await refuseVitalFolder(workdir, input.path);
    if (expected_read_token !== null) {
      const current_token = await currentToken(path);
      if (current_token !== expected_read_token) return { variant: 'stale_read', current_token };
    }
    try {
      if (was_dir && !input.recursive) await rmdir(onDisk(path));
      else await rm(onDisk(path), { recursive: true }); // removes a link, but never its target
    } catch (error) {
      const { code } = error as NodeJS.ErrnoException;
      if (code === 'ENOENT') return { variant: 'not_found' };
      if (!input.recursive && (code === 'ENOTEMPTY' || code === 'EEXIST')) return { variant: 'not_empty' };
      throw error;
    }
    return { variant: 'deleted', path, was_dir };
  },
});
