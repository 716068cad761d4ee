type Listener = (...args: never[]) => void;

/** Listeners by event name. */
export class Emitter<Events extends { [E in keyof Events]: Listener }> {
  private readonly listeners = new Map<keyof Events, Set<Listener>>();

  /** Adds a listener. If it is added twice, it is called twice. */
  on<E extends keyof Events>(event: E, listener: Events[E]): () => void {
    const own: Listener = (...args) => listener(...args);
    const set = this.listeners.get(event) ?? new Set();
    this.listeners.set(event, set.add(own));
    return () => {
      set.delete(own);
    };
  }

  emit<E extends keyof Events>(event: E, ...args: Parameters<Events[E]>): void {
    for (const listener of [...(this.listeners.get(event) ?? [])]) {
      try {
        listener(...args);
      } catch (error) {
        // The error stays uncaught, but the other listeners are still called.
        queueMicrotask(() => {
          throw error;
        });
      }
    }
  }
}
