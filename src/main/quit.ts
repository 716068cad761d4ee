import { spawn } from 'node:child_process';
import type { Clock } from '@vorn/gateway-api/clock';

const QUIT_TIMEOUT_MS = 10_000;
const EXIT_TIMEOUT_MS = 500;

export interface QuitOptions {
  clock: Clock;
  /** Closes everything that the application has opened. */
  shutDown(): Promise<void>;
  exit(code: number): void;
  /** Ends this process from outside, unless it has ended by then. */
  killAfter(ms: number): void;
}

/** Ends the application at once: after its last window, or for the operating system. Users are asked before. */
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
 * An exit waits for file accesses under way, for ever when a network disk is gone, and nothing inside the process can
 * interrupt that. So another one watches: it ends with the pipe to this process.
 */
export function killAfter(ms: number, pid = process.pid) {
  const watch = `
    setTimeout(() => process.kill(${pid}, 'SIGKILL'), ${ms});
    process.stdin.resume().on('end', () => process.exit());`;
  spawn(process.execPath, ['-e', watch], { detached: true, stdio: ['pipe', 'ignore', 'ignore'], windowsHide: true })
    .on('error', (error) => console.warn('[quit] nothing watches over the exit:', error.message))
    .unref();
}
