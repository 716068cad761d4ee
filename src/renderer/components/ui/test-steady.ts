/** How many frames a measure must last. What a frame moves shows in the next ones, also on a busy machine. */
const STEADY_FRAMES = 10;

/** For tests: waits until a measure of the page, like a height, no longer changes. Returns it. */
export async function steady(measure: () => number): Promise<number> {
  let last = measure();
  for (let count = 0; count < STEADY_FRAMES; count++) {
    await new Promise(requestAnimationFrame);
    const next = measure();
    if (next !== last) count = 0;
    last = next;
  }
  return last;
}
