import { type Clock, systemClock } from '@vorn/gateway-api/clock';

/**
 * Explicit: somebody needs the data now. Ambient: the cause is in the background, and the run may be delayed or
 * skipped.
 */
type RefreshTrigger = 'explicit' | 'ambient';

type Token = string | number;
type Refresh = () => Promise<void>;

interface KeyedRefreshGatesOptions {
  /** The shortest time between the starts of two runs of a key, if the later one is ambient. */
  minIntervalMs?: number;
  /** Ambient runs are skipped for `forMs` after a successful one, as long as `tokenSource` returns the same token. */
  freshness?: { forMs: number; tokenSource: () => Token | null | undefined } | null;
  /** Without it, `run` rejects when the refresh does. */
  onError?: ((error: unknown, key: string) => void) | null;
  clock?: Clock;
}

interface Gate {
  inFlight: boolean;
  lastStart: number;
  lastSuccess: { at: number; token: Token | null | undefined } | null;
  /** The next run. All requests that come before it starts share it. */
  pending: { trigger: RefreshTrigger; refresh: Refresh } | null;
  cancelTimer: (() => void) | null;
}

const DEFAULT_MIN_INTERVAL_MS = 2000;
const SEED_FRESH_FOR_MS = 30_000;

/** Limits each key's refreshes: one runs at a time, and all that are requested meanwhile share one run after it. */
export class KeyedRefreshGates {
  private readonly options: Required<KeyedRefreshGatesOptions>;
  private readonly gates = new Map<string, Gate>();

  constructor(options: KeyedRefreshGatesOptions = {}) {
    this.options = {
      minIntervalMs: DEFAULT_MIN_INTERVAL_MS,
      freshness: null,
      onError: null,
      clock: systemClock,
      ...options,
    };
  }

  /** Resolves at once when the run is skipped or postponed. */
  async run(key: string, refresh: Refresh, { trigger = 'explicit' }: { trigger?: RefreshTrigger } = {}) {
    const { minIntervalMs, freshness, onError, clock } = this.options;
    const gate = this.gateOf(key);
    if (trigger === 'ambient' && this.isFresh(gate)) return;
    if (gate.inFlight || (trigger === 'ambient' && clock.monotonicNow() < gate.lastStart + minIntervalMs)) {
      this.park(key, gate, trigger, refresh);
      return;
    }
    gate.pending = null;
    gate.inFlight = true;
    gate.lastStart = clock.monotonicNow();
    const token = freshness?.tokenSource();
    try {
      await refresh();
      gate.lastSuccess = { at: clock.monotonicNow(), token };
    } catch (error) {
      if (!onError) throw error;
      onError(error, key);
    } finally {
      gate.inFlight = false;
      this.flush(key, gate);
    }
  }

  /** Runs that have begun go on, but none follows them. */
  reset() {
    for (const gate of this.gates.values()) gate.cancelTimer?.();
    this.gates.clear();
  }

  private gateOf(key: string): Gate {
    const known = this.gates.get(key);
    if (known) return known;
    const gate: Gate = {
      inFlight: false,
      lastStart: Number.NEGATIVE_INFINITY,
      lastSuccess: null,
      pending: null,
      cancelTimer: null,
    };
    this.gates.set(key, gate);
    return gate;
  }

  private isFresh({ lastSuccess }: Gate) {
    const { freshness, clock } = this.options;
    const token = freshness?.tokenSource() ?? null;
    if (!freshness || !lastSuccess || token === null) return false;
    return token === lastSuccess.token && clock.monotonicNow() < lastSuccess.at + freshness.forMs;
  }

  private park(key: string, gate: Gate, trigger: RefreshTrigger, refresh: Refresh) {
    const { minIntervalMs, clock } = this.options;
    if (gate.pending?.trigger !== 'explicit' || trigger === 'explicit') gate.pending = { trigger, refresh };
    if (gate.inFlight || gate.cancelTimer) return;
    gate.cancelTimer = clock.after(gate.lastStart + minIntervalMs - clock.monotonicNow(), () => {
      gate.cancelTimer = null;
      this.flush(key, gate);
    });
  }

  private flush(key: string, gate: Gate) {
    const { pending } = gate;
    if (this.gates.get(key) !== gate || gate.inFlight || !pending) return;
    gate.pending = null;
    // The promise for this request has already resolved. A refresh without `onError` reports its own failures.
    this.run(key, pending.refresh, pending).catch(() => {});
  }
}

/** For lists that pushes keep current: a fetched list stays fresh until pushes may have been missed. */
export function createSeedGates(options: {
  tokenSource: () => Token | null | undefined;
  onError: (error: unknown, key: string) => void;
  clock?: Clock;
}) {
  const { tokenSource, ...others } = options;
  return new KeyedRefreshGates({ freshness: { forMs: SEED_FRESH_FOR_MS, tokenSource }, ...others });
}
