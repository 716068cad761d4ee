import { findRepository, meanwhile, type NoRepository } from '../git';
import { findObjects, type GitObject, readObjects } from '../git-objects';
import { list, optional, record, text, whole } from '../input';
import { defineOperation } from '../operation';
import { resolvePath } from '../paths';

/** Limits the size of a file, and of all files in one answer. */
const MOST_BYTES = 4 * 1024 * 1024;
/** Like git, treats a file as binary if it has a null byte among this many first bytes. */
const SNIFFED_BYTES = 8000;

type Entry =
  | { variant: 'file'; oid: string; content: string }
  | { variant: 'unknown_commit' | 'not_found' | 'binary' | 'too_large' | 'omitted' };

type Result = { variant: 'files'; root: string; entries: Entry[] } | NoRepository;

const fields = record({
  path: text,
  files: list(record({ file: text, oid: optional(text, 'HEAD') }), 1, 100),
  content_budget_bytes: optional(whole(0), MOST_BYTES),
});

export const gitShowFile1 = defineOperation({
  name: 'git.show_file',
  version: 1,
  input: fields,
  async run({ path, files, content_budget_bytes }, { workdir, signal }): Promise<Result> {
    const names = files.flatMap(({ file, oid }) => {
      const commit = /^(HEAD|[\da-f]{4,})$/i.test(oid) ? oid : '';
      const inside = !/^\.\.?\//.test(file); // git would resolve such a path from another folder
      return [`${commit}^{commit}`, `${commit}^{commit}:${inside ? file : ''}`];
    });
    const folder = resolvePath(workdir, path);
    const search = meanwhile(findObjects(folder, names, signal));
    const repository = await findRepository(folder, signal);
    if ('variant' in repository) return repository;
    const { root } = repository;
    const found = await search;
    const entries = files.map((_, at): Entry | GitObject => {
      const [commit, blob] = found.slice(at * 2);
      if (!commit) return { variant: 'unknown_commit' };
      if (blob?.type !== 'blob') return { variant: 'not_found' };
      return blob.size > MOST_BYTES ? { variant: 'too_large' } : blob;
    });
    const budget = Math.min(content_budget_bytes, MOST_BYTES);
    return { variant: 'files', root, entries: await readFiles(root, entries, budget, signal) };
  },
});

/** Replaces objects by their contents, in order, until the budget is used up. The first one is always included. */
async function readFiles(root: string, entries: (Entry | GitObject)[], budget: number, signal: AbortSignal) {
  const waiting = entries.flatMap((entry, at) => ('size' in entry ? { object: entry, at } : []));
  const shown = entries.map((entry): Entry => ('size' in entry ? { variant: 'omitted' } : entry));
  let left = budget;
  let isFirst = true;
  while (waiting.length > 0) {
    // A binary file doesn't use the budget. This is only known after reading it, so there can be several rounds.
    const batch: typeof waiting = [];
    let size = 0;
    for (const next of waiting) {
      size += next.object.size;
      if (size > left && !(isFirst && batch.length === 0)) break;
      batch.push(next);
    }
    if (batch.length === 0) break;
    waiting.splice(0, batch.length);
    const contents = await readObjects(
      root,
      batch.map(({ object }) => object),
      signal,
    );
    batch.forEach(({ object, at }, index) => {
      const content = contents[index] as Buffer;
      if (content.subarray(0, SNIFFED_BYTES).includes(0)) shown[at] = { variant: 'binary' };
      else {
        shown[at] = { variant: 'file', oid: object.oid, content: content.toString() };
        left -= object.size;
        isFirst = false;
      }
    });
  }
  return shown;
}
