import { mkdir } from 'node:fs/promises';
import { dirname } from 'node:path';
import { ensureFolder } from '../files';
import { record, text } from '../input';
import { defineOperation } from '../operation';
import { onDisk, resolvePath } from '../paths';

type Result = { variant: 'created'; path: string } | { variant: 'already_exists' };

const fields = record({ path: text });

export const fsMkdir1 = defineOperation({
  name: 'fs.mkdir',
  version: 1,
  input: fields,
  async run(input, { workdir }): Promise<Result> {
    const path = resolvePath(workdir, input.path);
    await ensureFolder(dirname(path));
    try {
      await mkdir(onDisk(path));
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code === 'EEXIST') return { variant: 'already_exists' };
      throw error;
    }
    return { variant: 'created', path };
  },
});
