// Hidden orbs leave the badge one after another, faster and faster, and return in the opposite order. The last one
// doesn't travel: it and the badge fade into each other.

const SLOWDOWN = 0.75;
/** How long an orb takes to leave the badge. */
export const GROW_MS = 150 * SLOWDOWN;
export const MORPH_IN_MS = 70 * SLOWDOWN;
export const MORPH_OUT_MS = 120 * SLOWDOWN;
const STAGGER_MS = 100 * SLOWDOWN;
const REVEAL_SPAN_MS = 250 * SLOWDOWN;
const SPAWN_ACCEL = 1.6;

/** Returns the time between the departures of the first and the last orb. */
export const spawnSpan = (count: number) => Math.min(Math.max(count - 1, 0) * STAGGER_MS, REVEAL_SPAN_MS);

export function spawnDelay(index: number, count: number) {
  return count > 1 ? spawnSpan(count) * (1 - (1 - index / (count - 1)) ** SPAWN_ACCEL) : 0;
}

/** Returns when an orb starts to return. `from` is the number of orbs that are out. */
export function collapseDelay(index: number, from: number, count: number) {
  return from > 0 ? Math.max(0, spawnDelay(from - 1, count) - spawnDelay(index, count)) : 0;
}

/** If the last orb has replaced the badge, the badge returns before the other orbs do. */
export const morphBackDelay = (from: number, count: number) => (from >= count - 1 ? MORPH_OUT_MS : 0);

export interface FanState {
  phase: 'folded' | 'expanding' | 'open' | 'collapsing';
  /** How many orbs have left the badge. */
  departed: number;
  /** How many had left it when the row began to fold. */
  collapseFrom: number;
}

export const FOLDED: FanState = { phase: 'folded', departed: 0, collapseFrom: 0 };

export class FanOut {
  private state = FOLDED;
  private timers: ReturnType<typeof setTimeout>[] = [];

  constructor(private readonly onChange: (state: FanState) => void) {}

  /** Unfolds the row, even while it is folding: orbs that are still out stay out. */
  expand(count: number) {
    this.stop();
    const departed = Math.min(this.state.departed, count - 1);
    this.change({ phase: 'expanding', departed });
    for (let index = departed; index < count - 1; index++) this.at(spawnDelay(index, count), { departed: index + 1 });
    const lastLanding = count > 1 ? spawnDelay(count - 2, count) + GROW_MS : 0;
    this.at(Math.max(spawnSpan(count) + MORPH_IN_MS, lastLanding), { phase: 'open' });
  }

  collapse(count: number) {
    if (this.state.phase !== 'expanding' && this.state.phase !== 'open') return;
    this.stop();
    const from = Math.min(this.state.departed, count - 1);
    const start = morphBackDelay(from, count);
    this.change({ phase: 'collapsing', collapseFrom: from });
    for (let index = from - 1; index >= 0; index--)
      this.at(start + collapseDelay(index, from, count), { departed: index });
    this.at(start + (from > 0 ? spawnDelay(from - 1, count) : 0) + GROW_MS, { phase: 'folded' });
  }

  stop() {
    this.timers.forEach(clearTimeout);
    this.timers = [];
  }

  private at(delay: number, change: Partial<FanState>) {
    this.timers.push(setTimeout(() => this.change(change), delay));
  }

  private change(change: Partial<FanState>) {
    this.state = { ...this.state, ...change };
    this.onChange(this.state);
  }
}
