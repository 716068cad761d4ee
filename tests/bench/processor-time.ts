import type { Browser, Page } from 'playwright';

interface TraceEvent {
  name: string;
  cat: string;
  pid: number;
  tid: number;
  /** Microseconds, as the others. */
  ts: number;
  dur?: number;
  /** Of the processor alone. */
  tdur?: number;
}

/** What a page's main thread did, in milliseconds. */
export interface Work {
  tasks: { start: number; end: number; processorTime: number }[];
  /** When the page called `performance.mark`, by the name that it gave. */
  marks(name: string): number[];
}

/**
 * Records what the page does until the function that this returns is called. Other programs make a page wait, but add
 * next to nothing to its processor time. The page has to leave a mark, by which its thread is known.
 */
export async function recordWork(browser: Browser, page: Page): Promise<() => Promise<Work>> {
  await browser.startTracing(page, { categories: ['toplevel', 'blink.user_timing'] });
  return async () => {
    const { traceEvents }: { traceEvents: TraceEvent[] } = JSON.parse((await browser.stopTracing()).toString());
    const marks = traceEvents.filter(({ cat, name }) => cat === 'blink.user_timing' && name.startsWith('bench:'));
    const [first] = marks;
    if (!first) throw new Error('The page left no mark.');
    const own = traceEvents.filter(({ pid, tid }) => pid === first.pid && tid === first.tid);
    return {
      tasks: own.flatMap(({ name, ts, dur = 0, tdur = 0 }) =>
        name === 'ThreadControllerImpl::RunTask'
          ? { start: ts / 1000, end: (ts + dur) / 1000, processorTime: tdur / 1000 }
          : [],
      ),
      marks: (name) => marks.flatMap((mark) => (mark.name === `bench:${name}` ? mark.ts / 1000 : [])),
    };
  };
}
