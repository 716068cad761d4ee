import { type Sniff, sniff, sniffEnd } from '../content-type';
import { modifiedAt, openFile } from '../files';
import { flag, nullable, optional, record, text, whole } from '../input';
import { defineOperation, OperationError } from '../operation';
import { resolvePath } from '../paths';
import { readToken, settledStat } from '../read-token';
import { readLastLines, readLines, type TextWindow } from '../text-window';

const MOST_BYTES = 8 * 1024 * 1024;
const TEXT: Sniff = { kind: 'text', mime_guess: null };

type Result =
  | {
      variant: 'text';
      path: string;
      content: string;
      lines: number;
      start_byte: number;
      line_truncated: boolean;
      byte_capped_at: number | null;
      next_byte_offset: number | null;
      read_token: string;
      start_line: number | null;
    }
  | {
      variant: 'tail';
      path: string;
      content: string;
      lines: number;
      start_byte: number;
      byte_capped_at: number | null;
      next_byte_offset: number | null;
      read_token: string;
    }
  | {
      variant: 'binary';
      path: string;
      size_bytes: number;
      mime_guess: string | null;
      mtime_ns: number | null;
      read_token: string;
    }
  | { variant: 'unchanged'; path: string; read_token: string }
  | { variant: 'not_found' | 'not_a_file' };

const fields = record({
  path: text,
  byte_offset: nullable(whole(0)),
  force_text: optional(flag, false),
  known_read_token: nullable(text),
  line_offset: nullable(whole()),
  max_bytes: nullable(whole(1)),
  max_lines: nullable(whole(0)),
});

export const fsRead3 = defineOperation({
  name: 'fs.read',
  version: 3,
  input: fields,
  async run(input, { workdir }): Promise<Result> {
    const { byte_offset, line_offset } = input;
    if (byte_offset !== null && line_offset !== null) {
      throw new OperationError('invalid_input', 'Only one of "byte_offset" and "line_offset" can be given');
    }
    const path = resolvePath(workdir, input.path);
    const file = await openFile(path);
    if (typeof file === 'string') return { variant: file };
    try {
      // The token is read before the content, so any later change makes it outdated.
      const stats = await settledStat(() => file.stat({ bigint: true }));
      const read_token = readToken(stats);
      if (read_token === input.known_read_token) return { variant: 'unchanged', path, read_token };

      const size = Number(stats.size);
      const fromEnd = line_offset !== null && line_offset < 0;
      const { kind, mime_guess } = input.force_text ? TEXT : await (fromEnd ? sniffEnd(file, size) : sniff(file));
      if (kind === 'binary') {
        return { variant: 'binary', path, size_bytes: size, mime_guess, mtime_ns: modifiedAt(stats), read_token };
      }

      const limits = { most: input.max_lines ?? Infinity, cap: Math.min(input.max_bytes ?? MOST_BYTES, MOST_BYTES) };
      if (fromEnd) {
        const window = await readLastLines(file, size, { count: -line_offset, ...limits });
        return { variant: 'tail', path, start_byte: window.start, ...describe(window, limits.cap), read_token };
      }
      const skip = Math.max((line_offset ?? 1) - 1, 0);
      const window = await readLines(file, byte_offset ?? 0, { skip, ...limits });
      const past = window.lines === 0 && window.next === null; // the offset may be beyond the end
      return {
        variant: 'text',
        path,
        start_byte: past ? Math.min(byte_offset ?? 0, size) : (byte_offset ?? 0),
        start_line: byte_offset ? null : skip + 1,
        line_truncated: window.cut,
        ...describe(window, limits.cap),
        read_token,
      };
    } finally {
      await file.close();
    }
  },
});

function describe({ text, lines, capped, next }: TextWindow, cap: number) {
  return { content: text, lines, byte_capped_at: capped ? cap : null, next_byte_offset: next };
}
