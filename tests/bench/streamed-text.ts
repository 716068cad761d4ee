import { join } from 'node:path';
import { launch } from '../app/launch';
import { Person } from '../app/page';
import { type BenchRow, median } from './bench-row';
import { runInPage } from './run-in-page';
import type { default as measurePieces } from './streamed-piece.page';

const SLOWDOWN = 8;
const ANSWERS = 3;

/** The road from what the gateway sends while the agent writes to the text that its reader sees. */
export default async function streamedText(): Promise<BenchRow[]> {
  const entry = join(import.meta.dirname, 'streamed-piece.page.tsx');
  const pieces = await runInPage<Awaited<ReturnType<typeof measurePieces>>>(entry);
  const { display, drawn } = await countFrames();
  return [
    {
      name: 'a streamed piece of text until it is painted, in a thread of 5000 messages against a new one',
      ratio: pieces.long / pieces.new,
      bound: 2,
      figures: { 'new thread': `${pieces.new.toFixed(1)} ms`, '5000 messages': `${pieces.long.toFixed(1)} ms` },
    },
    {
      name: `frames of the display for each with new words, on a processor ${SLOWDOWN} times slower`,
      ratio: display / drawn,
      bound: 3,
      figures: { display: `${display.toFixed(0)} a second`, 'with new words': `${drawn.toFixed(0)} a second` },
    },
  ];
}

/** In a second, the best of some answers: whatever else the machine does can only make them fewer. */
async function countFrames() {
  const application = await launch();
  const person = new Person(application);
  try {
    await person.newThread();
    await person.say('write');
    await person.waitForAgent(); // code that runs for the first time takes long
    const browser = await application.page.context().newCDPSession(application.page);
    await browser.send('Emulation.setCPUThrottlingRate', { rate: SLOWDOWN });
    const counts: { display: number; drawn: number }[] = [];
    for (let answer = 0; answer < ANSWERS; answer++) {
      const display = await application.page.evaluate(framesAtRest);
      const watched = person.transcript().evaluate(timesOfNews);
      await person.say('write');
      const times = await watched;
      counts.push({ display, drawn: 1000 / median(times.slice(1).map((time, index) => time - (times[index] ?? 0))) });
    }
    const most = (what: 'display' | 'drawn') => Math.max(...counts.map((count) => count[what]));
    return { display: most('display'), drawn: most('drawn') };
  } finally {
    await application.close();
  }
}

// Both run in the page.

/** In a second. */
async function framesAtRest() {
  const start = performance.now();
  let frames = 0;
  for (; performance.now() < start + 1000; frames++) await new Promise(requestAnimationFrame);
  return frames;
}

/** Of each frame in which the transcript has changed, until nothing comes any more. */
async function timesOfNews(transcript: Element) {
  const times: number[] = [];
  let text = transcript.textContent;
  for (let now = 0; now < (times.at(-1) ?? now) + 3000; text = transcript.textContent) {
    now = await new Promise<number>(requestAnimationFrame);
    if (transcript.textContent !== text) times.push(now);
  }
  return times;
}
