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
