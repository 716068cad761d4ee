import type { Clock } from '@vorn/gateway-api/clock';

const ANOMALY_RECONCILE_WINDOW_MS = 5000;

/** Runs at once, and then at most once in five seconds, however often it is triggered. */
export class ReconcileCoalescer {
  private lastRunAt = Number.NEGATIVE_INFINITY;
  private cancelPending: (() => void) | null = null;

  constructor(
    private readonly run: () => void,
    private readonly clock: Clock,
  ) {}

  trigger() {
    const remaining = this.lastRunAt + ANOMALY_RECONCILE_WINDOW_MS - this.clock.monotonicNow();
    if (remaining <= 0) this.runNow();
    else this.cancelPending ??= this.clock.after(remaining, () => this.runNow());
  }

  dispose() {
    this.cancelPending?.();
    this.cancelPending = null;
  }

  private runNow() {
    this.dispose();
    this.lastRunAt = this.clock.monotonicNow();
    this.run();
  }
}
