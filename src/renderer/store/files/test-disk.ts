/*
 * Imitates a device with a plain object of paths and contents, in which folders exist only as the
 * beginnings of file paths. Each call is recorded by `ask`, waits there while answers are held,
 * and then fails if the disk is offline. Tests may change `files` directly, since it is looked up
 * at each call.
 */
import type { ReadOutcome } from './outcomes';
import type { ResourceProvider } from './providers/provider';
import type { FileRef } from './resource-ref';

const LINES = 2;
const ENTRIES = 2;

/** For tests: a provider of files and folders by their paths. It reads two lines, and lists two entries, at a time. */
export function createTestDisk(files: Record<string, string | Blob>) {
  const reads: string[] = [];
  let wait: Promise<void> | null = null;
  let isOffline = false;

  // With "/r/a/b/x" and "/r/y", the folder "/r" holds "a" and "y". The added slash keeps "/rest/x"
  // out, and the set merges files that share a folder. Names come in the order of the object's
  // keys, unsorted.
  const namesIn = (path: string) => {
    const folder = path.replace(/\/?$/, '/');
    const below = Object.keys(files).filter((file) => file.startsWith(folder));
    return [...new Set(below.map((file) => file.slice(folder.length).split('/')[0] ?? ''))];
  };
  // The call is recorded before the wait, so a test can see it while its answer is held. Being
  // offline is checked after the wait, so it also fails calls that were already held.
  const ask = async (what: string) => {
    reads.push(what);
    await wait;
    return isOffline ? ({ kind: 'failure', reason: 'offline' } as const) : null;
  };
  // A text is its own token. A Blob is known by its size alone, so a test has to change the size
  // for it to count as changed.
  const tokenOf = (content: string | Blob) => (typeof content === 'string' ? content : String(content.size));

  function readWindow(content: string, byteOffset: number): ReadOutcome {
    const all = content.slice(byteOffset).split('\n');
    const lines = all.slice(0, LINES).join('\n');
    // For "a\nb\nc" from 0, the window "a\nb" has length 3, so the next one begins at 4, at "c".
    // Offsets count characters, which equal bytes only for ASCII text.
    const nextByteOffset = all.length > LINES ? byteOffset + lines.length + 1 : null;
    const whole = { byteCappedAt: null, lineTruncated: false, token: tokenOf(content) };
    return { kind: 'text', content: lines, lines: Math.min(all.length, LINES), nextByteOffset, ...whole };
  }

  const provider: ResourceProvider<FileRef> = {
    async read({ path }, { ifNoneMatch, byteOffset = 0 } = {}) {
      // Taken before the wait, or a change made while the answer is held would show in it.
      const content = files[path];
      const failure = await ask(`read ${path}`);
      if (failure) return failure;
      if (content === undefined) {
        return { kind: 'unavailable', reason: namesIn(path).length > 0 ? 'not-a-file' : 'not-found' };
      }
      if (ifNoneMatch === tokenOf(content)) return { kind: 'unchanged', token: ifNoneMatch };
      if (typeof content === 'string') return readWindow(content, byteOffset);
      return { kind: 'bytes', blob: content, mimeType: content.type, token: tokenOf(content) };
    },
    async list({ path }, { cursor } = {}) {
      const names = namesIn(path);
      const failure = await ask(`list ${path}`);
      if (failure) return failure;
      if (files[path] !== undefined) return { kind: 'unavailable', reason: 'not-a-directory' };
      if (names.length === 0) return { kind: 'unavailable', reason: 'not-found' };
      // The cursor is the last name of the page before. With names 1 to 4, the cursor "2" has
      // index 1, so the next page starts at index 2. A name that is gone gives -1, and the list
      // starts over.
      const from = cursor === undefined ? 0 : names.indexOf(cursor) + 1;
      const page = names.slice(from, from + ENTRIES);
      const entries = page.map((name) => {
        const isFile = files[path.replace(/\/?$/, `/${name}`)] !== undefined;
        return { name, kind: isFile ? ('file' as const) : ('directory' as const) };
      });
      return { kind: 'page', entries, cursor: names.length > from + ENTRIES ? (page.at(-1) ?? null) : null };
    },
    async stat({ path }) {
      const failure = await ask(`stat ${path}`);
      if (failure) return failure;
      const fileType = files[path] === undefined ? 'directory' : 'file';
      return { kind: 'stat', fileType, sizeBytes: 1, mtimeNs: null, mimeGuess: null };
    },
  };

  return {
    files,
    provider,
    /** Returns the reads since the last call of this function. */
    asked: () => reads.splice(0),
    setOffline(offline: boolean) {
      isOffline = offline;
    },
    /** Delays the answers to later reads until the returned function is called. They show the files as of then. */
    hold() {
      // The promise runs its function at once, so `answer` is already the real one when `hold`
      // returns.
      let answer = () => {};
      wait = new Promise<void>((resolve) => {
        answer = resolve;
      });
      return () => {
        wait = null;
        answer();
      };
    },
  };
}
