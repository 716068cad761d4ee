import type { FsReadResult } from '@vorn/toolbox-protocol/operations/fs-read';
import type { EditedFile } from './editor-session';

/** What becomes of a call. `late`: it fails for the caller, and is carried out afterwards. */
type Fate = 'answered' | 'never-arrives' | 'answer-lost' | 'late';

/** A file on a device that answers slowly, or not at all. */
export function createTestFile(text: string | null) {
  let state = 1;
  const disk = {
    text,
    fate: (): Fate => 'answered',
    delayMs: () => 50,
    calls: [] as string[],
    /** Somebody else writes. */
    put(next: string | null) {
      disk.text = next;
      state += 1;
    },
    file: {
      read: (known) =>
        call('read', (): FsReadResult => {
          const readToken = `t${state}`;
          if (disk.text === null) return { variant: 'not_found' };
          if (known === readToken) return { variant: 'unchanged', path: '/a', readToken };
          return textResult(disk.text, readToken);
        }),
      write: (content, expected) =>
        call('write', () => {
          const isFree = disk.text === null || expected === `t${state}`;
          if (!isFree && disk.text !== content) return { variant: 'stale_read', currentToken: `t${state}` };
          if (isFree) disk.put(content);
          return { variant: 'written', path: '/a', bytes: 0, lines: 0, readToken: `t${state}` };
        }),
    } satisfies EditedFile as EditedFile,
  };

  async function call<Result>(name: string, act: () => Result): Promise<Result> {
    disk.calls.push(name);
    const fate = disk.fate();
    await wait(disk.delayMs());
    const result = fate === 'answered' || fate === 'answer-lost' ? act() : null;
    if (fate === 'late') setTimeout(act, disk.delayMs());
    await wait(disk.delayMs());
    if (fate === 'answered' && result) return result;
    throw new Error('The device did not answer');
  }
  return disk;
}

const wait = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));

/** What a device answers that has read this text. */
export function textResult(content: string, readToken: string): FsReadResult {
  const lines = content.match(/[^\n]*\n|[^\n]+$/g) ?? [];
  const window = { lines: Math.min(lines.length, 5000), nextByteOffset: lines.length > 5000 ? 1 : null };
  const rest = { startLine: 1, startByte: 0, lineTruncated: false, byteCappedAt: null };
  return { variant: 'text', path: '/a', content: lines.slice(0, 5000).join(''), ...window, ...rest, readToken };
}
