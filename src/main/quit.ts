import { spawn } from 'node:child_process';
import type { Clock } from '@vorn/gateway-api/clock';

const QUIT_TIMEOUT_MS = 10_000;
const EXIT_TIMEOUT_MS = 500;

export interface QuitOptions {
  clock: Clock;
  /** Closes everything that the application has opened. */
  shutDown(): Promise<void>;
  exit(code: number): void;
  /** Kills this process after some time, in case it hangs in `exit`. */
  killAfter(ms: number): void;
}

/** Returns a function that ends the application at once. Users have been asked about unsaved work before. */
export function createQuit({ clock, shutDown, exit, killAfter }: QuitOptions): () => void {
  let quitting = false;
  return () => {
    if (quitting) return;
    quitting = true;
    clock.after(QUIT_TIMEOUT_MS, () => {
      console.error('[quit] did not complete within 10s — forcing exit');
      exit(0);
    });
    killAfter(QUIT_TIMEOUT_MS + EXIT_TIMEOUT_MS);
    shutDown().then(
      () => exit(0),
      (error) => {
        console.error('[quit] failed:', error);
        exit(1);
      },
    );
  };
}

/**
 * Kills this process if it hasn't ended after `ms`. `process.exit` waits for running file accesses, which never end on
 * a network disk that is gone. So another process watches; it ends when its pipe to this process closes.
 */
export function killAfter(ms: number, pid = process.pid) {
  const watch = `
    setTimeout(() => process.kill(${pid}, 'SIGKILL'), ${ms});
    process.stdin.resume().on('end', () => process.exit());`;
  spawn(process.execPath, ['-e', watch], { detached: true, stdio: ['pipe', 'ignore', 'ignore'], windowsHide: true })
    .on('error', (error) => console.warn('[quit] nothing watches over the exit:', error.message))
    .unref();
}
