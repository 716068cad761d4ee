type Listener = (...args: never[]) => void;

/** Listeners by event name. */
export class Emitter<Events extends { [E in keyof Events]: Listener }> {
  private readonly listeners = new Map<keyof Events, Set<Listener>>();

  /** The same listener may be added twice and is then called twice. */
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
        // still an uncaught error, but one that doesn't keep the other listeners from hearing
        queueMicrotask(() => {
          throw error;
        });
      }
    }
  }
}
