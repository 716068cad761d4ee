/*
 * Combines two measurements of streamed text. A page of its own gives the time until a piece is
 * painted, in long threads and in a new one, and the running application gives the processor time
 * of a frame in which words arrive. That second figure is set against a fixed layout done in the
 * same window, so that the ratio depends less on the machine's speed.
 */
import { join } from 'node:path';
import type { Browser } from 'playwright';
import { launch } from '../app/launch';
import { Person } from '../app/page';
import { type BenchRow, median } from './bench-row';
import { recordWork } from './processor-time';
import { runInPage } from './run-in-page';
import type { default as measurePieces } from './streamed-piece.page';

const ANSWERS = 3;
const LAYOUTS = 15;

/** Measures the way of a streamed text from the gateway to the screen. */
export default async function streamedText(): Promise<BenchRow[]> {
  const entry = join(import.meta.dirname, 'streamed-piece.page.tsx');
  const pieces = await runInPage<Awaited<ReturnType<typeof measurePieces>>>(entry);
  const { frame, layout } = await timeFrames();
  const againstNew = (turns: string, time: number): BenchRow => ({
    name: `a streamed piece of text until it is painted, after 5000 rows in ${turns} against a new thread`,
    ratio: time / pieces.new,
    bound: 2,
    figures: { 'new thread': `${pieces.new.toFixed(1)} ms`, '5000 rows': `${time.toFixed(1)} ms` },
  });
  return [
    againstNew('100 turns', pieces.turns),
    againstNew('one turn', pieces.turn),
    {
      name: 'processor time of a frame with new words, against the layout of 400 paragraphs',
      ratio: frame / layout,
      bound: 1,
      figures: { frame: `${frame.toFixed(1)} ms`, layout: `${layout.toFixed(1)} ms` },
    },
  ];
}

/** Returns processor times of the page in milliseconds, which other programs hardly change. */
async function timeFrames() {
  const application = await launch({ smooth: true });
  const person = new Person(application);
  const { page } = application;
  try {
    await person.newThread();
    await person.say('write');
    await person.waitForAgent(); // the first answer is slower
    // Recording starts after the first answer, which therefore adds nothing to the figures.
    const endRecord = await recordWork(page.context().browser() as Browser, page);
    for (let answer = 0; answer < ANSWERS; answer++) {
      // Layouts come before each answer, 3 × 15 = 45 in all, so both figures stem from the same
      // stretch of time.
      await page.evaluate(layOut, LAYOUTS);
      // Not awaited yet: the watcher has to know the old text before the question is sent, or it
      // could miss the first change.
      const watched = person.transcript().evaluate(markNews, answer);
      await person.say('write');
      // Resolves after three quiet seconds, so the next layouts don't run into this answer's
      // frames.
      await watched;
    }
    const { tasks, marks } = await endRecord();
    const frames = Array.from({ length: ANSWERS }, (_, answer) => {
      const news = marks(`news ${answer}`);
      const [first = 0, last = 0] = [news[0], news.at(-1)];
      // The task that holds the first mark began before it, and the one that holds the last mark
      // ends after it, so both drop out.
      const between = tasks.filter(({ start, end }) => start > first && end < last);
      // Marks at 100, 116 and 132 ms span two frames. If the tasks between them took 10 ms, a
      // frame counts as 5 ms.
      return between.reduce((sum, { processorTime }) => sum + processorTime, 0) / (news.length - 1);
    });
    // Each mark is set inside the task that does the layout, so the task around the mark is the
    // one to count. A mark without a recorded task is left out.
    const layouts = marks('layout').flatMap(
      (mark) => tasks.find(({ start, end }) => start <= mark && mark <= end)?.processorTime ?? [],
    );
    return { frame: median(frames), layout: median(layouts) };
  } finally {
    await application.close();
  }
}

// Both functions run in the page.

/** Repeats the same layout, each time in a task of its own. */
async function layOut(times: number) {
  for (let time = 0; time < times; time++) {
    // The timer starts a new task, so that no two layouts share one processor time.
    await new Promise((resolve) => setTimeout(resolve));
    performance.mark('bench:layout');
    const place = document.body.appendChild(document.createElement('div'));
    place.style.cssText = 'position: absolute; width: 600px; visibility: hidden';
    place.innerHTML = '<p>some words that take more than one line if there is <b>little</b> room for them</p>'.repeat(
      400,
    );
    // Asking for the size forces the layout now. Without it, the paragraphs would be removed
    // before the browser had laid them out.
    place.getBoundingClientRect();
    place.remove();
  }
}

/** Marks each frame in which the transcript has changed, until nothing new has come for three seconds. */
async function markNews(transcript: Element, answer: number) {
  let text = transcript.textContent;
  // Infinity keeps the loop going until the first change, however late it comes. After a last
  // change at 5000 ms, the loop ends with the first frame at 8000 ms or later.
  let latest = Number.POSITIVE_INFINITY;
  for (let now = 0; now < latest + 3000; text = transcript.textContent) {
    now = await new Promise<number>(requestAnimationFrame);
    if (transcript.textContent === text) continue;
    performance.mark(`bench:news ${answer}`);
    latest = now;
  }
}
