import { readGit } from './git';
import { onDisk } from './paths';

export interface GitObject {
  oid: string;
  type: string;
  size: number;
}

/** Returns the objects for names like "HEAD", "HEAD~2^{commit}" or "HEAD:file"; null for a name without one. */
export async function findObjects(root: string, names: string[], signal: AbortSignal): Promise<(GitObject | null)[]> {
  if (names.length === 0) return [];
  const asked = names.map((name) => Buffer.from(onDisk(name.includes('\0') ? '' : name)).toString('latin1'));
  // Names with a line feed need "-z", which only newer versions of git have.
  const [end, ending] = asked.some((name) => name.includes('\n')) ? ['\0', ['-z']] : ['\n', []];
  const input = Buffer.from(asked.map((name) => name + end).join(''), 'latin1');
  const output = await readGit(root, ['cat-file', ...ending, '--batch-check'], { signal, input });

  const answers = output.toString('latin1');
  let at = 0;
  return asked.map((name) => {
    // For an unknown or ambiguous name, git repeats the name.
    const refusal = [`${name} missing\n`, `${name} ambiguous\n`].find((answer) => answers.startsWith(answer, at));
    const start = at;
    at = refusal ? at + refusal.length : answers.indexOf('\n', at) + 1;
    const [oid = '', type = '', size] = answers.slice(start, at).split(' ');
    return refusal ? null : { oid, type, size: Number(size) };
  });
}

/** Returns the ids of the commits that revisions stand for; null for an unknown revision. */
export async function findCommits(root: string, revisions: string[], signal: AbortSignal): Promise<(string | null)[]> {
  const names = revisions.map((revision) => `${revision}^{commit}`);
  return (await findObjects(root, names, signal)).map((object) => object?.oid ?? null);
}

export async function readObjects(root: string, objects: GitObject[], signal: AbortSignal): Promise<Buffer[]> {
  const input = objects.map(({ oid }) => `${oid}\n`).join('');
  const output = await readGit(root, ['cat-file', '--batch'], { signal, input });
  let at = 0;
  return objects.map(({ size }) => {
    const start = output.indexOf('\n', at) + 1;
    at = start + size + 1;
    return output.subarray(start, start + size);
  });
}
