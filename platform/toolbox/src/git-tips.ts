import type { Repository } from './git';
import { findCommits } from './git-objects';

/** A commit at which a history begins, with the short name of its ref. */
export interface Tip {
  name: string;
  oid: string;
}

/** The folders of refs with short names. If a branch and a tag have the same name, the branch is meant. */
export const REF_FOLDERS = ['refs/heads/', 'refs/remotes/', 'refs/tags/'];

export function shortName(ref: string): string {
  const folder = REF_FOLDERS.find((folder) => ref.startsWith(folder)) ?? '';
  return ref.slice(folder.length);
}

/**
 * Arguments for "git rev-parse". The answers are the ids of the remotes' default branches, and then full names: of the
 * current branch, of those default branches, and of the upstream. Git stops at the upstream if there is none.
 */
export const BRANCH_QUESTIONS = ['--remotes=*/HEAD', '--symbolic-full-name', 'HEAD', '--remotes=*/HEAD', '@{upstream}'];

/** Returns the current branch, its upstream, and the default branch of its remote, as far as they exist. */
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

/** Matches names that no ref can have. Git would take some of them for expressions that lead to a commit. */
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
