import { execFileSync } from 'node:child_process';
import { resolve } from 'node:path';

/**
 * Once for all: tests that start side by side would build over each other. In a process of its own, since a build is for
 * production, and the pages of other tests are made by this one.
 */
export function setup() {
  execFileSync(process.execPath, [resolve(import.meta.dirname, '../../scripts/build.mjs')], { stdio: 'inherit' });
}
