/** Several answers may hold the same thing. The first one stays. */
export function dedupeById<Item extends { id: unknown }>(items: readonly Item[]): Item[] {
  const seen = new Set<unknown>();
  return items.filter(({ id }) => !seen.has(id) && seen.add(id));
}
