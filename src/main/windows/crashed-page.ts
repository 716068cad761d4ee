import type { Clock } from '@vorn/gateway-api/clock';
import type { GoneReason, ShellWindow } from '@vorn/shell/shell';

export interface CrashLoopOptions {
  fastWindowMs: number;
  /** After this many crashes within `fastWindowMs`, the page is not reloaded any more. */
  fastLimit: number;
  slowWindowMs: number;
  slowLimit: number;
  initialReloadDelayMs: number;
  maxReloadDelayMs: number;
  /** After this uptime, the next crash has the shortest delay again. */
  healthyUptimeMs: number;
}

export const CRASH_LOOP_DEFAULTS: CrashLoopOptions = {
  fastWindowMs: 10_000,
  fastLimit: 4,
  slowWindowMs: 300_000,
  slowLimit: 5,
  initialReloadDelayMs: 1000,
  maxReloadDelayMs: 30_000,
  healthyUptimeMs: 60_000,
};

export type CrashVerdict = { action: 'reload'; delayMs: number } | { action: 'trip'; reason: 'fast' | 'sustained' };

/** Decides whether a crashed page is loaded again, and after which delay. Each window has its own tracker. */
export class CrashLoopTracker {
  #crashes: number[] = [];
  #reloadDelayMs: number;

  constructor(private readonly options = CRASH_LOOP_DEFAULTS) {
    this.#reloadDelayMs = options.initialReloadDelayMs;
  }

  recordCrash(now: number): CrashVerdict {
    const { fastWindowMs, fastLimit, slowWindowMs, slowLimit, healthyUptimeMs } = this.options;
    const last = this.#crashes.at(-1);
    if (last !== undefined && now - last >= healthyUptimeMs) this.#reloadDelayMs = this.options.initialReloadDelayMs;

    this.#crashes = [...this.#crashes.filter((time) => now - time < slowWindowMs), now];
    const recent = this.#crashes.filter((time) => now - time < fastWindowMs);
    if (recent.length >= fastLimit) return { action: 'trip', reason: 'fast' };
    if (this.#crashes.length >= slowLimit) return { action: 'trip', reason: 'sustained' };

    const delayMs = this.#reloadDelayMs;
    this.#reloadDelayMs = Math.min(2 * delayMs, this.options.maxReloadDelayMs);
    return { action: 'reload', delayMs };
  }
}

interface PageRevival {
  clock: Clock;
  /** Whether the files of the page are gone, so that no page loads. */
  isReplaced(): boolean;
  /** Called when loading the page again is in vain. */
  giveUp(): Promise<void>;
}

/** Loads the window's page again each time it crashes, unless it does so too often. */
export function reviveCrashedPage(window: ShellWindow, { clock, isReplaced, giveUp }: PageRevival) {
  const crashes = new CrashLoopTracker();
  window.on('gone', (reason: GoneReason, exitCode: number) => {
    if (reason === 'killed' || reason === 'clean-exit') return; // the process was ended on purpose
    if (reason === 'launch-failed') {
      console.error(`[renderer] launch-failed (exitCode=${exitCode}) — not reloading`);
      return;
    }
    console.error(`[renderer] process gone: reason=${reason} exitCode=${exitCode}`);
    const verdict = crashes.recordCrash(clock.now());
    if (verdict.action === 'trip') {
      console.error(`[renderer] crash loop (${verdict.reason}) — stopping auto-reload`);
      void giveUp();
      return;
    }
    console.error(`[renderer] reloading in ${verdict.delayMs}ms`);
    clock.after(verdict.delayMs, () => {
      if (!window.destroyed) void (isReplaced() ? giveUp() : window.reload());
    });
  });
}
