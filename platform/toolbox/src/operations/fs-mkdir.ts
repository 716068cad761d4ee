import { mkdirSync } from 'node:fs';
import { dirname } from 'node:path';
import { ensureFolder } from '../files';
import { record, text } from '../input';
import { defineOperation } from '../operation';
import { onDisk, resolvePath } from '../paths';
import { noteMade, wasMade } from '../repeats';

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
      mkdirSync(onDisk(path)); // synchronous, so that a repeated request finds the note of it
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code !== 'EEXIST') throw error;
      if (!wasMade('fs.mkdir', path)) return { variant: 'already_exists' };
    }
    noteMade('fs.mkdir', path);
    return { variant: 'created', path };
  },
});
