type Part<Value> = ReadonlyMap<string, Value>;

/**
 * A map that is changed by making a new one, as the store needs it, at a cost that hardly grows with its size: only the
 * entry's own part is copied. Copying a `Map` of ten thousand entries takes milliseconds. In no particular order.
 */
export class PartedMap<Value> implements ReadonlyMap<string, Value> {
  private constructor(private readonly parts: ReadonlyMap<string, Part<Value>>) {}

  static of<Value>(entries: Iterable<readonly [string, Value]> = []) {
    return new PartedMap<Value>(new Map()).with(entries);
  }

  with(entries: Iterable<readonly [string, Value]>): PartedMap<Value> {
    const copies = new Map<string, Map<string, Value>>();
    for (const [key, value] of entries) {
      const name = partOf(key);
      const copy = copies.get(name) ?? new Map(this.parts.get(name));
      copies.set(name, copy.set(key, value));
    }
    const parts = new Map(this.parts);
    for (const [name, copy] of copies) parts.set(name, copy);
    return new PartedMap(parts);
  }

  without(key: string): PartedMap<Value> {
    const part = new Map(this.parts.get(partOf(key)));
    return part.delete(key) ? new PartedMap(new Map(this.parts).set(partOf(key), part)) : this;
  }

  get size() {
    let size = 0;
    for (const part of this.parts.values()) size += part.size;
    return size;
  }

  get(key: string) {
    return this.parts.get(partOf(key))?.get(key);
  }

  has(key: string) {
    return this.parts.get(partOf(key))?.has(key) ?? false;
  }

  forEach(act: (value: Value, key: string, map: ReadonlyMap<string, Value>) => void) {
    for (const [key, value] of this) act(value, key, this);
  }

  *entries() {
    for (const part of this.parts.values()) yield* part;
    return undefined;
  }

  *keys() {
    for (const part of this.parts.values()) yield* part.keys();
    return undefined;
  }

  *values() {
    for (const part of this.parts.values()) yield* part.values();
    return undefined;
  }

  [Symbol.iterator]() {
    return this.entries();
  }
}

/** The last characters of an id are as good as random. */
function partOf(key: string) {
  return key.slice(-2);
}
