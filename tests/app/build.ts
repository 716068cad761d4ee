import { execFileSync } from 'node:child_process';
import { resolve } from 'node:path';

/**
 * Builds the application once for all tests, since tests that run side by side would overwrite each other's build. The
 * build is a process of its own: it is for production, while this process makes the pages of other tests.
 */
export function setup() {
  execFileSync(process.execPath, [resolve(import.meta.dirname, '../../scripts/build.mjs')], { stdio: 'inherit' });
}
