import { spawn } from 'node:child_process';
import { devNull } from 'node:os';
import { OperationError } from './operation';
import { isMissing, nameFromBytes } from './paths';

/** No pager, no locks, no patterns in path arguments, no hooks, and no file monitor that a repository names. */
const ALWAYS = [
  '--no-pager',
  '--no-optional-locks',
  '--literal-pathspecs',
  '-c',
  'core.fsmonitor=false',
  '-c',
  `core.hooksPath=${devNull}`,
];

/**
 * Answers nothing to a question, speaks English, and finds the repository from the folder alone. Fetches nothing: a
 * repository can claim to lack an object, and name the program that brings it.
 */
const environment = () => ({
  ...process.env,
  GIT_ALLOW_PROTOCOL: 'none',
  GIT_TERMINAL_PROMPT: '0',
  GIT_OPTIONAL_LOCKS: '0',
  LC_ALL: 'C',
  GIT_DIR: undefined,
  GIT_WORK_TREE: undefined,
  GIT_INDEX_FILE: undefined,
});

export class GitFailure extends Error {
  constructor(
    readonly exitCode: number | null,
    readonly stderr: string,
  ) {
    super(`git failed: ${stderr || `exit code ${exitCode}`}`);
  }
}

/** Runs git on a folder and hands over its output as it comes. Put "--end-of-options" before what a caller named. */
export async function runGit(
  folder: string,
  args: string[],
  onOutput: (chunk: Buffer) => void,
  signal?: AbortSignal,
): Promise<void> {
  const all = [...ALWAYS, '-C', folder, ...args];
  const odd = all.find((argument) => !argument.isWellFormed());
  if (odd) throw new OperationError('invalid_input', `Git cannot be given a name that is not UTF-8: ${odd}`);
  await new Promise<void>((resolve, reject) => {
    const git = spawn('git', all, { env: environment(), signal, stdio: ['ignore', 'pipe', 'pipe'], windowsHide: true });
    const complaints: Buffer[] = [];
    git.stdout.on('data', onOutput);
    git.stderr.on('data', (chunk: Buffer) => complaints.push(chunk));
    git.on('error', reject);
    git.on('close', (code) =>
      code === 0 ? resolve() : reject(new GitFailure(code, Buffer.concat(complaints).toString().trim())),
    );
  });
}

export async function readGit(folder: string, args: string[], signal?: AbortSignal): Promise<Buffer> {
  const output: Buffer[] = [];
  await runGit(folder, args, (chunk) => output.push(chunk), signal);
  return Buffer.concat(output);
}

/**
 * Arguments that switch off the filters which a repository itself sets up, to put before a command that compares files:
 * git would run them over each one. The filters of the user's own settings stay.
 */
export async function withoutForeignFilters(folder: string, signal: AbortSignal): Promise<string[]> {
  const list = ['config', '--null', '--show-scope', '--name-only', '--get-regexp', '^filter\\.'];
  const output = await readGit(folder, list, signal).catch((error) => {
    if (error instanceof GitFailure && error.exitCode === 1) return Buffer.alloc(0); // there are none
    throw error;
  });
  const found = nameFromBytes(output).matchAll(/([^\0]+)\0([^\0]+)\0/g);
  return [...found].flatMap(([, scope = '', setting = '']) => {
    if (['system', 'global', 'command'].includes(scope)) return [];
    if (setting.includes('=')) throw new OperationError('internal_error', `Git cannot switch off ${setting}`);
    return ['-c', `${setting}=`];
  });
}

export type NoRepository = { variant: 'not_a_repo' } | { variant: 'git_unavailable' };

/** The root of the work tree that a folder lies in, or the record that says why there is none. */
export async function findWorkTree(folder: string, signal: AbortSignal): Promise<string | NoRepository> {
  try {
    return await readPath(folder, '--show-toplevel', signal);
  } catch (error) {
    if (isMissing(error)) return { variant: 'git_unavailable' };
    if (!(error instanceof GitFailure)) throw error;
    // where the developer tools are not installed, macOS has a "git" that only says so
    if (error.stderr.startsWith('xcrun: error')) return { variant: 'git_unavailable' };
    const outside = /not a git repository|must be run in a work tree|cannot change to/.test(error.stderr);
    if (!outside) throw error; // such as a repository that belongs to another user
    return { variant: 'not_a_repo' };
  }
}

/** Asks git for a path of the repository; one at a time, since a path may hold a line feed. */
export async function readPath(
  folder: string,
  what: '--show-toplevel' | '--absolute-git-dir',
  signal: AbortSignal,
): Promise<string> {
  const output = await readGit(folder, ['rev-parse', what], signal);
  return nameFromBytes(output.subarray(0, -1));
}
