import type { Browser, Page } from 'playwright';

interface TraceEvent {
  name: string;
  cat: string;
  pid: number;
  tid: number;
  /** The start, in microseconds like the other times. */
  ts: number;
  dur?: number;
  /** The processor time of the event. */
  tdur?: number;
}

/** What a page's main thread did. Times are in milliseconds. */
export interface Work {
  tasks: { start: number; end: number; processorTime: number }[];
  /** Returns the times at which the page called `performance.mark` with this name, after "bench:". */
  marks(name: string): number[];
}

/**
 * Records what the page does until the returned function is called. Processor time is measured, since other programs
 * make a page wait but hardly add to that. The page must leave a mark, which identifies its thread.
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
