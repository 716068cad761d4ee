/** The longest that a page may keep its user waiting. */
export const TOLERABLE_MS = 50;

declare global {
  /** Both come from `runInPage`. */
  var recordTasks: () => Promise<void>;
  var longestTask: () => Promise<number>;
}

/** The most processor time that the page takes without a look at what its user does. */
export async function watchHolds() {
  await recordTasks();
  performance.mark('bench:watched');
  return {
    async end() {
      await rest(50);
      return longestTask();
    },
  };
}

export const rest = (time: number) => new Promise((resolve) => setTimeout(resolve, time));
