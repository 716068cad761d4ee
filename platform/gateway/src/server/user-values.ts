import type { Store } from './store';

/** One value for each user, which begins as everyone's does. */
export class UserValues<Value extends object> {
  constructor(
    private readonly store: Store,
    /** Also names the values in the state. */
    private readonly name: string,
    private readonly initial: Value,
  ) {}

  get(userId: string): Value {
    return { ...this.initial, ...this.#changed(userId) };
  }

  change(userId: string, changes: Partial<Value>): Value {
    this.store.write(this.name, userId, { ...this.#changed(userId), ...changes });
    return this.get(userId);
  }

  #changed(userId: string) {
    return this.store.read<Partial<Value>>(this.name).get(userId);
  }
}
