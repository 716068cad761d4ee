import { watchLocalPath } from './local-watch';

/** Whether a folder of this machine lies in a repository, and in which. */
export function detectGit(workdir: string) {
  return desktopBridge.gitDetect(workdir);
}

/** Hears when a repository of this machine moves to another branch. Returns what ends it. */
export const watchGitHead = watchLocalPath;
