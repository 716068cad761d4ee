import type { Repository } from './git';
import { findCommits } from './git-objects';

/** Where a walk through the history begins: the short name of a ref, and its commit. */
export interface Tip {
  name: string;
  oid: string;
}

/** The folders of refs that have a short name; a branch comes before a tag of the same name. */
export const REF_FOLDERS = ['refs/heads/', 'refs/remotes/', 'refs/tags/'];

export function shortName(ref: string): string {
  const folder = REF_FOLDERS.find((folder) => ref.startsWith(folder)) ?? '';
  return ref.slice(folder.length);
}

/**
 * Asks for the ids of the remotes' default branches, and then for names: of the branch that is checked out, of those
 * default branches, and of the upstream, at which git gives up where there is none.
 */
export const BRANCH_QUESTIONS = ['--remotes=*/HEAD', '--symbolic-full-name', 'HEAD', '--remotes=*/HEAD', '@{upstream}'];

/** The branch that is checked out, its upstream and the default branch of its remote, as far as there are any. */
export async function findDefaultTips({ root, head, answers }: Repository, signal: AbortSignal): Promise<Tip[]> {
  if (head === null) return [];
  const ids = answers.filter((answer) => /^[\da-f]+$/.test(answer));
  const [current = 'HEAD', ...names] = answers.slice(ids.length);
  const defaults = names.slice(0, ids.length);
  const [upstream] = names.slice(ids.length);
  const remote = [upstream, 'refs/remotes/origin/'].map((ref) => REMOTE.exec(ref ?? '')?.[0]);
  const base = remote.flatMap((folder) => defaults.find((name) => folder && name.startsWith(folder)) ?? [])[0];

  const known = new Map(defaults.map((name, at) => [name, ids[at]]));
  const upstreamId = upstream && (known.get(upstream) ?? (await findCommits(root, [upstream], signal))[0]);
  const tips = new Map([
    [current, head],
    [upstream, upstreamId],
    [base, known.get(base ?? '')],
  ]);
  return [...tips].flatMap(([name, oid]) => (name && oid ? [{ name: shortName(name), oid }] : []));
}

const REMOTE = /^refs\/remotes\/[^/]+\//;

/** No ref has such a name; git would take it for a way to some commit. */
const NO_REF = /[\0- \x7f~^:?*[\\]|\.\.|@\{|^$/;

export async function findTips(folder: string, names: string[], signal: AbortSignal): Promise<Tip[]> {
  const candidates = names
    .filter((name) => !NO_REF.test(name))
    .flatMap((name) => (name === 'HEAD' || shortName(name) !== name ? [name] : REF_FOLDERS.map((kind) => kind + name)));
  const oids = await findCommits(folder, candidates, signal);
  const tips = new Map<string, string>();
  candidates.forEach((ref, at) => {
    const name = shortName(ref);
    const oid = oids[at];
    if (oid && !tips.has(name)) tips.set(name, oid);
  });
  return [...tips].map(([name, oid]) => ({ name, oid }));
}
