/** Returns how many bytes the page's heap holds, without garbage. */
export async function heapInUse(): Promise<number> {
  if (!globalThis.gc) throw new Error('The garbage of the page cannot be collected.');
  await new Promise((resolve) => setTimeout(resolve)); // weak references hold until the running task has ended
  globalThis.gc();
  return (performance as unknown as { memory: { usedJSHeapSize: number } }).memory.usedJSHeapSize;
}
