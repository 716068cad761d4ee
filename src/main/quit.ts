import type { Clock } from '@vorn/gateway-api/clock';

const QUIT_TIMEOUT_MS = 10_000;

export interface QuitOptions {
  clock: Clock;
  /** Closes everything that the application has opened. */
  shutDown(): Promise<void>;
  exit(code: number): void;
}

/** Whoever ends the application calls this: the menu, the tray, the last window, the operating system. */
export function createQuit({ clock, shutDown, exit }: QuitOptions): () => void {
  let quitting = false;
  return () => {
    if (quitting) return;
    quitting = true;
    clock.after(QUIT_TIMEOUT_MS, () => {
      console.error('[quit] did not complete within 10s — forcing exit');
      exit(0);
    });
    shutDown().then(
      () => exit(0),
      (error) => {
        console.error('[quit] failed:', error);
        exit(1);
      },
    );
  };
}
