/** Puts the entry last. Removes the first, which is the oldest, when there are more than `cap`. */
export function keepLatest<Key, Value>(entries: Map<Key, Value>, key: Key, value: Value, cap: number) {
  entries.delete(key);
  entries.set(key, value);
  const [oldest] = entries.keys();
  if (entries.size > cap && oldest !== undefined) entries.delete(oldest);
}
