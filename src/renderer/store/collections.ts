// Changed copies of collections: state is never changed in place.

export function withoutKey<Value>(record: Readonly<Record<string, Value>>, key: string): Record<string, Value> {
  const { [key]: _, ...rest } = record;
  return rest;
}

/** Returns the set with the member added, or without it if it was there. */
export function toggleSetMember<Member>(set: ReadonlySet<Member>, member: Member): Set<Member> {
  const toggled = new Set(set);
  if (!toggled.delete(member)) toggled.add(member);
  return toggled;
}

/** Returns the items after one was dragged to the place of another, or the same list if that changes nothing. */
export function droppedOnto<Item extends { id: string }>(
  items: readonly Item[],
  fromId: string,
  toId: string,
): readonly Item[] {
  const from = items.findIndex(({ id }) => id === fromId);
  const to = items.findIndex(({ id }) => id === toId);
  const item = items[from];
  return item && to >= 0 && from !== to ? items.toSpliced(from, 1).toSpliced(to, 0, item) : items;
}
