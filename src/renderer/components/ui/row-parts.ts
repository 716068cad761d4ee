const PART_ROWS = 20;

/**
 * Cuts a long list into parts of about twenty rows, so that the browser can skip parts out of view. Certain names
 * always begin a part, so that rows added above or below don't move others to another part.
 */
export const cutIntoParts = <Row extends { name: number }>(rows: readonly Row[]) =>
  cutAt(rows, ({ name }) => name % PART_ROWS === 0);

/** Whether a new part begins at this name, for lists whose names are texts. */
export const beginsPart = (name: string) => hashOf(name) % PART_ROWS === 0;

/** Distributes names evenly, even those that only differ in a number. */
function hashOf(text: string) {
  let hash = 0x811c9dc5;
  for (let index = 0; index < text.length; index++) hash = Math.imul(hash ^ text.charCodeAt(index), 0x01000193);
  return (hash ^ (hash >>> 15)) >>> 0;
}

/** Cuts a list in front of each item for which `isStart` is true. */
export function cutAt<Thing>(things: readonly Thing[], isStart: (thing: Thing) => boolean): Thing[][] {
  const lists: Thing[][] = [];
  for (const thing of things) {
    const last = lists.at(-1);
    if (last && !isStart(thing)) last.push(thing);
    else lists.push([thing]);
  }
  return lists;
}
