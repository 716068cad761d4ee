/** How long work may continue before the page can react to its user. */
const TURN_MS = 8;

/** Paces long work: `if (pace.isDue()) await pace.rest()` between its steps. */
export interface Pace {
  isDue(): boolean;
  /** Lets the page react. Never resolves if the work is no longer wanted. */
  rest(): Promise<void>;
}

export function createPace(signal: AbortSignal): Pace {
  let end = performance.now() + TURN_MS;
  return {
    isDue: () => performance.now() > end,
    rest: () =>
      new Promise((goOn) =>
        setTimeout(() => {
          if (signal.aborted) return;
          end = performance.now() + TURN_MS;
          goOn();
        }),
      ),
  };
}
