import { runOrThrow } from './run-or-throw.mjs';

/**
 * Lets every account read a folder's files. The account that builds may keep new files to itself (umask 077), but
 * others must be able to run what is installed.
 */
export function openToEveryone(dir) {
  runOrThrow('chmod', ['-R', 'u=rwX,go=rX', dir]);
}
