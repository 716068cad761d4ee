/** Whether a folder of this machine lies in a repository, and in which. */
export function detectGit(workdir: string) {
  return desktopBridge.gitDetect(workdir);
}

/** How many in this window watch a file. The main process knows only that the window does. */
const watchers = new Map<string, number>();

/** Hears when a repository of this machine moves to another branch. Returns what ends it. */
export function watchGitHead(headPath: string, onChange: () => void): () => void {
  const count = watchers.get(headPath) ?? 0;
  watchers.set(headPath, count + 1);
  if (count === 0) void desktopBridge.watchFile(headPath);
  const stopListening = desktopBridge.onFileChanged((path) => {
    if (path === headPath) onChange();
  });
  let isWatching = true;
  return () => {
    if (!isWatching) return;
    isWatching = false;
    stopListening();
    const others = (watchers.get(headPath) ?? 0) - 1;
    watchers.set(headPath, others);
    if (others === 0) void desktopBridge.unwatchFile(headPath);
  };
}
