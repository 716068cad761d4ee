/** The longest that a page may keep its user waiting. */
export const TOLERABLE_MS = 50;

declare global {
  /** All come from `runInPage`. */
  var recordTasks: () => Promise<void>;
  var longestTask: () => Promise<number>;
  var frameTimes: () => Promise<number[]>;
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

/** The most that a letter takes in the search of a list, on the way to `query` and back. */
export async function watchSearch(view: Element, query: string, isWhole: () => unknown) {
  view.querySelector<HTMLElement>('input[type=search]')?.focus();
  const searching = await watchHolds();
  for (const letter of query) {
    document.execCommand('insertText', false, letter);
    await rest(200);
  }
  await until(() => !isWhole());
  for (let letter = 0; letter < query.length; letter++) {
    document.execCommand('delete');
    await rest(200);
  }
  await until(isWhole);
  return searching.end();
}

/** The processor time of each frame, for a page that leaves the mark "bench:frame" in each. */
export async function watchFrames() {
  await recordTasks();
  return { end: () => frameTimes() };
}

export const rest = (time: number) => new Promise((resolve) => setTimeout(resolve, time));

export async function until(isSo: () => unknown) {
  for (let wait = 0; !isSo(); wait++) {
    if (wait === 1000) throw new Error(`This has not come: ${isSo}`);
    await rest(20);
  }
}

/** Asked for in a frame, it comes once that has been painted. */
export function nextTask() {
  const { port1, port2 } = new MessageChannel();
  return new Promise<void>((resolve) => {
    port1.onmessage = () => resolve();
    port2.postMessage(null);
  });
}

/** A transcript is painted in steps. */
export async function paintedRows(view: Element, count: number) {
  for (let wait = 0; view.querySelectorAll('[data-row]').length < count; wait++) {
    if (wait === 1000) throw new Error('The rest was not painted.');
    await rest(100);
  }
}
