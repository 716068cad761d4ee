import { type Stats, unwatchFile, watchFile } from 'node:fs';
import type { ShellWindow } from '@vorn/shell/shell';
import { emit } from '../bridge';
import { expandHome } from '../expand-home';

const POLL_INTERVAL_MS = 1000;

interface FileWatcher {
  pages: Set<ShellWindow>;
  stop(): void;
}

/**
 * Tells pages when a file changes, appears or goes. Files are polled: that works on every file system, and for files
 * that do not exist yet. A page that is loaded again, crashes or closes watches nothing any more.
 */
export class FileWatchers {
  /** By the path as the pages wrote it. */
  readonly #watchers = new Map<string, FileWatcher>();
  readonly #knownPages = new WeakSet<ShellWindow>();

  constructor(private readonly intervalMs = POLL_INTERVAL_MS) {}

  watch(page: ShellWindow, path: string) {
    if (page.destroyed) return;
    this.#endWith(page);
    const watcher = this.#watchers.get(path) ?? this.#start(path);
    watcher.pages.add(page);
  }

  unwatch(page: ShellWindow, path: string) {
    const watcher = this.#watchers.get(path);
    if (!watcher?.pages.delete(page) || watcher.pages.size > 0) return;
    watcher.stop();
    this.#watchers.delete(path);
  }

  #start(path: string): FileWatcher {
    const target = expandHome(path);
    const pages = new Set<ShellWindow>();
    const onPoll = (now: Stats, before: Stats) => {
      if (now.mtimeMs === before.mtimeMs && now.size === before.size) return; // somebody has only read it
      for (const page of pages) emit(page, 'onFileChanged', path);
    };
    watchFile(target, { interval: this.intervalMs }, onPoll);
    const watcher = { pages, stop: () => unwatchFile(target, onPoll) };
    this.#watchers.set(path, watcher);
    return watcher;
  }

  #endWith(page: ShellWindow) {
    if (this.#knownPages.has(page)) return;
    this.#knownPages.add(page);
    const end = () => {
      for (const path of [...this.#watchers.keys()]) this.unwatch(page, path);
    };
    for (const event of ['loading', 'gone', 'closed'] as const) page.on(event, end);
  }
}
