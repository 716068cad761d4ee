import type { VThread } from '@vorn/gateway-api/thread';

/** Each thread's position, counted from the end of the list, so that a new thread in front changes no other's. */
const placesByList = new WeakMap<readonly VThread[], Map<string, number>>();

function placesOf(threads: readonly VThread[]): Map<string, number> {
  const known = placesByList.get(threads);
  if (known) return known;
  const places = new Map(threads.map(({ id }, index) => [id, threads.length - index]));
  placesByList.set(threads, places);
  return places;
}

function indexOf(threads: readonly VThread[], threadId: string): number {
  return threads.length - (placesOf(threads).get(threadId) ?? Number.POSITIVE_INFINITY);
}

/** Takes the same time however long the list is. */
export function findInList(threads: readonly VThread[], threadId: string): VThread | undefined {
  return threads[indexOf(threads, threadId)];
}

/** Returns the list with this version of the thread, in the place of the earlier version or else in front. */
export function withThread(threads: readonly VThread[], thread: VThread): readonly VThread[] {
  const places = placesOf(threads);
  const index = indexOf(threads, thread.id);
  if (index >= 0) {
    const next = threads.with(index, thread);
    placesByList.set(next, places);
    return next;
  }
  const next = [thread, ...threads];
  // Both lists share one map, since the new thread's position lies outside the older list. That works once for a list.
  if (places.size === threads.length) placesByList.set(next, places.set(thread.id, next.length));
  return next;
}
