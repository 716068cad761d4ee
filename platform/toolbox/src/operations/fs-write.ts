import type { BigIntStats } from 'node:fs';
import { openFile } from '../files';
import { flag, nullable, optional, record, text } from '../input';
import { defineOperation } from '../operation';
import { resolvePath } from '../paths';
import { currentToken, readToken } from '../read-token';
import { appendToFile, saveFile } from '../save-file';
import { readBytes } from '../text-window';

type Result =
  | { variant: 'written'; path: string; bytes: number; lines: number; read_token: string | null }
  | { variant: 'stale_read'; current_token: string | null };

const fields = record({
  path: text,
  content: text,
  append: optional(flag, false),
  expected_read_token: nullable(text),
  overwrite_unread: optional(flag, false),
});

export const fsWrite1 = defineOperation({
  name: 'fs.write',
  version: 1,
  input: fields,
  async run({ expected_read_token, ...input }, { workdir }): Promise<Result> {
    const path = resolvePath(workdir, input.path);
    const content = Buffer.from(input.content);
    // If there is no file, nothing can be lost, whatever the caller expects.
    const allows = (current: BigIntStats | null) =>
      !current || (expected_read_token === null ? input.overwrite_unread : readToken(current) === expected_read_token);
    const saved = await (input.append ? appendToFile : saveFile)(path, content, allows);
    const written = { variant: 'written', path, bytes: content.length, lines: countLines(content) } as const;
    if (saved) return { ...written, read_token: saved.token };
    const current_token = await currentToken(path);
    // If the file already has this content, nothing is lost. Usually this same request has written it, and the browser
    // repeats it after a broken connection.
    if (!input.append && (await holds(path, content))) return { ...written, read_token: current_token };
    return { variant: 'stale_read', current_token };
  },
});

/** Whether a file has this content. Returns false if it can't be read. */
async function holds(path: string, content: Buffer): Promise<boolean> {
  const file = await openFile(path).catch(() => 'unreadable' as const);
  if (typeof file === 'string') return false;
  try {
    return content.equals(await readBytes(file, 0, content.length + 1));
  } finally {
    await file.close();
  }
}

function countLines(content: Buffer): number {
  let lines = 0;
  for (let at = 0; at < content.length; lines++) at = content.indexOf(10, at) + 1 || content.length;
  return lines;
}
