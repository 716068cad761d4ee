/** The number of watchers of each path in this window. The main process knows only which paths the window watches. */
const watchers = new Map<string, number>();

/** Calls back when a file or folder of this machine changes, within about a second. Returns a function that stops this. */
export function watchLocalPath(path: string, onChange: () => void): () => void {
  const count = watchers.get(path) ?? 0;
  watchers.set(path, count + 1);
  if (count === 0) void desktopBridge.watchFile(path);
  const stopListening = desktopBridge.onFileChanged((changed) => {
    if (changed === path) onChange();
  });
  let isWatching = true;
  return () => {
    if (!isWatching) return;
    isWatching = false;
    stopListening();
    const others = (watchers.get(path) ?? 0) - 1;
    if (others > 0) {
      watchers.set(path, others);
      return;
    }
    watchers.delete(path);
    void desktopBridge.unwatchFile(path);
  };
}
