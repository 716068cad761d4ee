/** The longest that a task may hold the page, which can't react to its user meanwhile. */
export const TOLERABLE_MS = 50;

declare global {
  /** Provided by `runInPage`. */
  var recordTasks: () => Promise<void>;
  var longestTask: () => Promise<number>;
  var frameTimes: () => Promise<number[]>;
}

/** Watches the page. `end` returns the processor time of the longest task, in which the page could not react. */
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

/**
 * Returns the longest that a letter holds the page, while `query` is typed into the search of a list and removed again.
 */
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

/**
 * Watches the page. `end` returns the processor time of each frame. The page must leave the mark "bench:frame" in each.
 */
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

/** Resolves in the next task. If it is called in a frame, that has then been painted. */
export function nextTask() {
  const { port1, port2 } = new MessageChannel();
  return new Promise<void>((resolve) => {
    port1.onmessage = () => resolve();
    port2.postMessage(null);
  });
}

/** Waits until a transcript, which is painted in steps, has this many rows. */
export async function paintedRows(view: Element, count: number) {
  for (let wait = 0; view.querySelectorAll('[data-row]').length < count; wait++) {
    if (wait === 1000) throw new Error('The rest was not painted.');
    await rest(100);
  }
}
