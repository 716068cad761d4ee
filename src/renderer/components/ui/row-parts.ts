const PART_ROWS = 20;

/**
 * Cuts a long list into parts of some twenty rows, of which the browser can skip those out of view. They begin at certain
 * names: no row changes its part, whatever comes in above or below.
 */
export const cutIntoParts = <Row extends { name: number }>(rows: readonly Row[]) =>
  cutAt(rows, ({ name }) => name % PART_ROWS === 0);

/** The same for names that are texts: whether a part begins at this one. */
export const beginsPart = (name: string) => hashOf(name) % PART_ROWS === 0;

/** Also scatters names that are counted through. */
function hashOf(text: string) {
  let hash = 0x811c9dc5;
  for (let index = 0; index < text.length; index++) hash = Math.imul(hash ^ text.charCodeAt(index), 0x01000193);
  return (hash ^ (hash >>> 15)) >>> 0;
}

/** Begins a new list at each thing that starts one. */
export function cutAt<Thing>(things: readonly Thing[], isStart: (thing: Thing) => boolean): Thing[][] {
  const lists: Thing[][] = [];
  for (const thing of things) {
    const last = lists.at(-1);
    if (last && !isStart(thing)) last.push(thing);
    else lists.push([thing]);
  }
  return lists;
}
