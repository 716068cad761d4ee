/** Returns each thing once, since several answers may hold the same. The first of equal ones stays. */
export function dedupeById<Item extends { id: unknown }>(items: readonly Item[]): Item[] {
  const seen = new Set<unknown>();
  return items.filter(({ id }) => !seen.has(id) && seen.add(id));
}
