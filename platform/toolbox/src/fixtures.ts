import { execFileSync } from 'node:child_process';
import { chmod, mkdir, mkdtemp, realpath, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { onTestFinished, TestRunner } from 'vitest';
import { type OperationOutcome, runOperation } from './engine';

/** Creates a folder with these files. It is removed after the test. */
export async function makeFolder(files: Record<string, string | Buffer> = {}): Promise<string> {
  const folder = await realpath(await mkdtemp(join(tmpdir(), 'vorn-toolbox-')));
  onTestFinished(() => rm(folder, { recursive: true, force: true }));
  await chmod(folder, 0o755); // so that another user can read it, too
  for (const [path, content] of Object.entries(files)) {
    await mkdir(dirname(join(folder, path)), { recursive: true });
    await writeFile(join(folder, path), content);
  }
  return folder;
}

/**
 * Runs a task as an ordinary user, since an administrator may open all files and folders. The Node.js of Debian 13 never
 * changes the user: there, the rest of the test is skipped.
 */
export async function asOrdinaryUser(task: () => Promise<void>): Promise<void> {
  const isAdministrator = process.getuid?.() === 0;
  try {
    if (isAdministrator) process.seteuid?.(65534);
  } catch (error) {
    TestRunner.getCurrentTest()?.context.skip(String(error));
  }
  try {
    await task();
  } finally {
    if (isAdministrator) process.seteuid?.(0);
  }
}

// The user's own git settings must not influence the tests.
Object.assign(process.env, { GIT_CONFIG_GLOBAL: '/dev/null', GIT_CONFIG_SYSTEM: '/dev/null', GIT_EDITOR: 'true' });

export function git(folder: string, ...args: string[]): string {
  const identity = ['-c', 'user.name=Ada', '-c', 'user.email=ada@example.com'];
  return execFileSync('git', [...identity, ...args], { cwd: folder, encoding: 'utf8', stdio: 'pipe' });
}

/** Runs an operation, given as "fs.read:3", and returns its whole outcome. */
export function attempt(key: string, workdir: string, input: object, signal?: AbortSignal): Promise<OperationOutcome> {
  const [operation = '', version] = key.split(':');
  const context = { signal: signal ?? new AbortController().signal, output: () => {}, gatewayUrl: null };
  return runOperation({ operation, version: Number(version), workdir, input }, context);
}

/** Runs an operation and returns its result. Throws if it fails. */
export async function run<Result = Record<string, unknown>>(key: string, workdir: string, input: object) {
  const outcome = await attempt(key, workdir, input);
  if ('error' in outcome) throw new Error(`${outcome.error.code}: ${outcome.error.message}`);
  return outcome.result as Result;
}
