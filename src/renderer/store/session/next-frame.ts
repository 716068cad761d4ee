const HIDDEN_WINDOW_MS = 250;

/** Calls the task before the window is next drawn. Hidden windows aren't drawn, so there a timer calls it. */
export function onNextFrame(task: () => void) {
  const frame = requestAnimationFrame(run);
  const timer = setTimeout(run, HIDDEN_WINDOW_MS);
  function run() {
    cancelAnimationFrame(frame);
    clearTimeout(timer);
    task();
  }
}
