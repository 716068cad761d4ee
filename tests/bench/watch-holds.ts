/** The longest that a page may keep its user waiting. */
export const TOLERABLE_MS = 50;

/** The longest time between two turns of the page's loop. */
export function watchHolds() {
  let longest = 0;
  let last = performance.now();
  const timer = setInterval(() => {
    const now = performance.now();
    longest = Math.max(longest, now - last);
    last = now;
  });
  return {
    async end() {
      await rest(50);
      clearInterval(timer);
      return longest;
    },
  };
}

export const rest = (time: number) => new Promise((resolve) => setTimeout(resolve, time));
