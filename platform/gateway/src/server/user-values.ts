import type { Store } from './store';

/** A value for each user. All start with the same one. */
export class UserValues<Value extends object> {
  constructor(
    private readonly store: Store,
    /** The name of the table in the state. */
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
