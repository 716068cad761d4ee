/*
 * Feeds a terminal panel from a stream made in the page, and times how soon a further line shows
 * after about 10 KB and 10 MB of output. One call of follow covers a whole life: stream, store,
 * panel, timed lines, then teardown. Measuring runs it first for warming up, then in alternating
 * rounds, and reduces the figures to two medians and a shortest hold.
 */
import { createVornStore } from '@vorn/client-core/store/vorn-store';
import { useStore } from '@vorn/renderer/store/app-store';
import { bindAppStore } from '@vorn/renderer/store/bound-app-store';
import { endSession, startSession } from '@vorn/renderer/store/session/running-session';
import { createRoot } from 'react-dom/client';
import { TerminalPanel } from '../../src/renderer/side-panel/terminal/job-tab-view';
import { median } from './bench-row';
import { nextTask, rest, until, watchHolds } from './watch-holds';
import '../../src/renderer/styles/app.css';

const JOB = '00000000-0000-4000-8000-000000000001';
const LINE = '\u001b[32m✓\u001b[0m some test of the harbour has passed, as it did yesterday\n';
const LINES = 60;
const ROUNDS = 3;

/**
 * Returns the milliseconds until one more line of a job has been painted, after little and after much output, and the
 * longest that much output at once holds the page.
 */
export default async function measure() {
  Object.assign(globalThis, { desktopBridge: { getDeviceId: async () => null, onPowerResume: () => () => {} } });
  bindAppStore(useStore);
  useStore.setState({ sidePanelOpen: true });
  // A line has 68 characters and repeat drops the fraction, so these are 147 and 147,058 lines.
  const [little, much] = [LINE.repeat(10_000 / LINE.length), LINE.repeat(10_000_000 / LINE.length)];
  await follow(little); // loads the terminal
  const times = { little: [] as number[], much: [] as number[] };
  const holds: number[] = [];
  for (let round = 0; round < ROUNDS; round++) {
    times.little.push(...(await follow(little)).times);
    const { hold, ...long } = await follow(much);
    times.much.push(...long.times);
    holds.push(hold);
  }
  // Of the holds the smallest counts, because other work on the machine can lengthen one but not
  // shorten it.
  return { little: median(times.little), much: median(times.much), hold: Math.min(...holds) };
}

/** Opens a job that has written this output already, and lets it write on. */
async function follow(output: string) {
  // The constructor of the stream calls start at once, so the real function has replaced this one
  // before anything below writes.
  let write = (_: string) => {};
  const body = new ReadableStream<Uint8Array>({
    start(stream) {
      const encoder = new TextEncoder();
      let offset = 0;
      write = (text) => {
        const frame = JSON.stringify({ offset, text });
        stream.enqueue(encoder.encode(`${frame}\n`));
        // Offsets count bytes, not characters: the check mark takes three bytes, so 1000 lines of
        // 68 characters move the offset by 70,000.
        offset += encoder.encode(text).length;
      };
      for (let start = 0; start < output.length; start += 1000 * LINE.length) {
        write(output.slice(start, start + 1000 * LINE.length));
      }
    },
  });
  startSession().store = createVornStore({
    http: { json: async () => ({}), stream: () => body },
    onHttpError: (label, error) => console.error(label, error),
    policyBricks: { noteBuildFloor() {} },
    getDeviceId: async () => null,
  });
  const view = document.body.appendChild(document.createElement('div'));
  view.style.cssText = 'display: flex; flex-direction: column; height: 700px; width: 600px';
  const root = createRoot(view);
  // Watching starts before the first render, so that the hold includes the opening. The stream
  // keeps its order, so once 'The end' shows, the output before it has been taken in.
  const holds = await watchHolds();
  root.render(<TerminalPanel jobId={JOB} />);
  const shows = (text: string) => view.querySelector('.xterm-rows')?.textContent?.includes(text);
  const show = (text: string) => until(() => shows(text));
  write('The end\n');
  await show('The end');
  const hold = await holds.end();
  await rest(500);

  const times: number[] = [];
  for (let line = 0; line < LINES; line++) {
    await rest(30);
    const start = performance.now();
    write(`line ${line} is new\n`);
    // Animation frame callbacks run before their frame is painted, hence the further wait before
    // the clock is read.
    while (!shows(`line ${line} is new`)) await new Promise(requestAnimationFrame);
    await nextTask();
    times.push(performance.now() - start);
  }
  root.unmount();
  view.remove();
  endSession();
  return { times, hold };
}
