import { join } from 'node:path';
import { launch } from '../app/launch';
import { Person } from '../app/page';
import type { BenchRow } from './bench-row';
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
    const counts: Awaited<ReturnType<typeof watchFrames>>[] = [];
    for (let answer = 0; answer < ANSWERS; answer++) {
      const frames = person.transcript().evaluate(watchFrames);
      await person.say('write');
      counts.push(await frames);
    }
    const most = (what: 'display' | 'drawn') => Math.max(...counts.map((count) => count[what]));
    return { display: most('display'), drawn: most('drawn') };
  } finally {
    await application.close();
  }
}

/** Runs in the page until nothing new has come for a second. Gives frames a second: the display's, and those with news. */
async function watchFrames(transcript: Element) {
  const nextFrame = () => new Promise<number>(requestAnimationFrame);
  const changes: number[] = [];
  let shortest = Number.POSITIVE_INFINITY;
  let text = transcript.textContent;
  for (let last = await nextFrame(), now = last; now < (changes.at(-1) ?? now) + 1000; last = now) {
    now = await nextFrame();
    if (now > last) shortest = Math.min(shortest, now - last);
    if (transcript.textContent !== text) changes.push(now);
    text = transcript.textContent;
  }
  const [first = 0] = changes;
  const time = (changes.at(-1) ?? 0) - first;
  return { display: 1000 / shortest, drawn: ((changes.length - 1) * 1000) / time };
}
