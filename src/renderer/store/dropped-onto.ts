/** The items after one was dragged to the place of another; the very same list when that changes nothing. */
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
