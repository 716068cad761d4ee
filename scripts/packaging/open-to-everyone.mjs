import { runOrThrow } from './run-or-throw.mjs';

/** Who builds may keep new files to themselves (umask 077). Who installs them, often as root, does so for others. */
export function openToEveryone(dir) {
  runOrThrow('chmod', ['-R', 'u=rwX,go=rX', dir]);
}
