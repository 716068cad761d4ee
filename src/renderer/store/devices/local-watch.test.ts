/*
 * Uses a stubbed bridge to check that two watchers of one path share a single watch, which ends
 * with the last of them.
 */
import { expect, test, vi } from 'vitest';
import { watchLocalPath } from './local-watch';

test('whoever still watches a file hears of it when others have stopped', () => {
  const listeners = new Set<(path: string) => void>();
  const watched: string[] = [];
  vi.stubGlobal('desktopBridge', {
    watchFile: async (path: string) => watched.push(path),
    unwatchFile: async (path: string) => watched.splice(watched.indexOf(path), 1),
    onFileChanged(listener: (path: string) => void) {
      listeners.add(listener);
      return () => listeners.delete(listener);
    },
  });
  const [first, second] = [vi.fn(), vi.fn()];
  const stops = [first, second].map((onChange) => watchLocalPath('/r/.git/HEAD', onChange));
  const change = (path: string) => {
    for (const listener of [...listeners]) listener(path);
  };

  stops[0]?.();
  // Stopping twice must count once. Otherwise the count would fall from 2 to 0 and end the watch
  // that `second` still needs.
  stops[0]?.();
  change('/r/.git/HEAD');
  change('/other/.git/HEAD');
  // The single entry in `watched` also shows that the second watcher requested no watch of its
  // own.
  expect([first.mock.calls.length, second.mock.calls.length, watched]).toEqual([0, 1, ['/r/.git/HEAD']]);
  stops[1]?.();
  expect([listeners.size, watched]).toEqual([0, []]);
  vi.unstubAllGlobals();
});
