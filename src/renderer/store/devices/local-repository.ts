import { watchLocalPath } from './local-watch';

/** Says whether a folder of this machine is in a repository, and in which. */
export function detectGit(workdir: string) {
  return desktopBridge.gitDetect(workdir);
}

/** Calls back when a repository of this machine changes to another branch. Returns a function that stops this. */
export const watchGitHead = watchLocalPath;
