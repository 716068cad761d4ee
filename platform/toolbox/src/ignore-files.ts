import { homedir } from 'node:os';
import { basename, dirname, join, resolve } from 'node:path';
import { exists, readText } from './files';
import { readGit } from './git';
import { type Matches, nameGlob, pathGlob } from './glob';
import { pathBelow } from './paths';

interface Rule {
  matches: Matches;
  /** Whether the pattern is a path from the rule's folder. Otherwise, it is a name at any depth. */
  anchored: boolean;
  foldersOnly: boolean;
  /** Whether the rule cancels earlier ones, as with a "!" in front. */
  keeps: boolean;
}

/** The rules of a folder. If none of them matches, those of `above` apply. */
export interface IgnoreRules {
  folder: string;
  rules: Rule[];
  above: IgnoreRules | null;
}

/** The files with rules. The later one takes precedence. */
const RULE_FILES = ['.gitignore', '.ignore'];

/** The entries of a folder that influence which files in it are ignored. */
export const RULE_SOURCES = ['.git', ...RULE_FILES];

/** Returns the rules for a folder from its parents, up to the root of the repository; null outside of a repository. */
export async function ignoreRulesAbove(folder: string): Promise<IgnoreRules | null> {
  const parent = dirname(folder);
  if (parent === folder) return null;
  if (await exists(join(parent, '.git'))) return ignoreRulesIn(parent, RULE_SOURCES, null);
  const above = await ignoreRulesAbove(parent);
  return above && ignoreRulesIn(parent, RULE_FILES, above);
}

/**
 * Returns the rules for the content of a folder. `sources` are the entries of `RULE_SOURCES` that exist there. A nested
 * repository doesn't inherit rules.
 */
export async function ignoreRulesIn(folder: string, sources: string[], above: IgnoreRules | null) {
  const inherited = sources.includes('.git') ? await repositoryRules(folder) : above;
  const files = RULE_FILES.filter((name) => sources.includes(name));
  const rules = await Promise.all(files.map((name) => readRules(join(folder, name))));
  return files.length ? { folder, rules: rules.flat(), above: inherited } : inherited;
}

export function isIgnored(path: string, isFolder: boolean, innermost: IgnoreRules | null): boolean {
  const name = basename(path);
  for (let level = innermost; level; level = level.above) {
    const { folder, rules } = level;
    const verdict = rules.findLast(
      (rule) => (isFolder || !rule.foldersOnly) && rule.matches(rule.anchored ? pathBelow(folder, path) : name),
    );
    if (verdict) return !verdict.keeps;
  }
  return false;
}

async function repositoryRules(root: string): Promise<IgnoreRules> {
  const rules = await Promise.all([
    readRules(await personalExcludes()),
    readRules(join(await gitFolder(root), 'info', 'exclude')),
  ]);
  return { folder: root, rules: rules.flat(), above: null };
}

/** Returns the folder of git. In a linked work tree or a submodule, ".git" is a file that names it. */
async function gitFolder(root: string): Promise<string> {
  const link = await readText(join(root, '.git'));
  if (!link.startsWith('gitdir: ')) return join(root, '.git');
  const folder = resolve(root, link.slice('gitdir: '.length).trim());
  return resolve(folder, (await readText(join(folder, 'commondir'))).trim());
}

let excludesFile: Promise<string> | undefined;

/** Returns the user's own ignore file for all repositories. Git is asked for its path only once. */
function personalExcludes(): Promise<string> {
  excludesFile ??= readGit(homedir(), ['config', '--type=path', '--get', 'core.excludesFile']).then(
    (path) => path.toString().trim(),
    () => join(process.env.XDG_CONFIG_HOME || join(homedir(), '.config'), 'git', 'ignore'),
  );
  return excludesFile;
}

async function readRules(path: string): Promise<Rule[]> {
  const lines = (await readText(path)).replace(/^\ufeff/, '').split(/\r?\n/);
  return lines
    .map(withoutTrailingBlanks)
    .filter((line) => line && !line.startsWith('#'))
    .map(parseRule);
}

function parseRule(line: string): Rule {
  const keeps = line.startsWith('!');
  const foldersOnly = line.endsWith('/');
  const pattern = line.slice(keeps ? 1 : 0, foldersOnly ? -1 : undefined);
  const anchored = pattern.includes('/');
  const matches = anchored ? pathGlob(pattern.startsWith('/') ? pattern.slice(1) : pattern) : nameGlob(pattern);
  return { matches, anchored, foldersOnly, keeps };
}

/** Removes blanks from the end of a line, except after a backslash. */
function withoutTrailingBlanks(line: string): string {
  let end = line.length;
  while (line[end - 1] === ' ' && line[end - 2] !== '\\') end--;
  return line.slice(0, end);
}
