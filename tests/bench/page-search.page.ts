import { adoptHighlightStyles } from '@vorn/renderer/components/ui/find-in-page/highlights';
import { type Found, PageSearch } from '@vorn/renderer/components/ui/find-in-page/page-search';
import { rest, watchHolds } from './watch-holds';

const ROWS = 5000;
const RUNS = 7;
const QUERY = 'second point';

const ROW = `<div><p>This row says <b>some</b> words <i>about</i> the <code>hold.ts</code> file</p><ul><li>first point</li>
  <li>second <em>point</em></li></ul><p>and <span>an</span> end</p><button>Copy</button></div>`;

/** Returns the milliseconds that a search takes while it is typed, and the longest that it holds the page. */
export default async function measure() {
  adoptHighlightStyles(document); // the find bar does this when the window opens
  const scroller = document.createElement('div');
  scroller.style.cssText = 'height: 600px; overflow: auto';
  document.body.append(scroller);
  const runs: { hold: number; time: number }[] = [];
  for (let run = 0; run < RUNS; run++) {
    const row = `<section style="content-visibility: auto; contain-intrinsic-size: auto 120px">${ROW}</section>`;
    scroller.innerHTML = row.repeat(ROWS); // new rows have no computed styles yet
    await rest(200);
    runs.push(await searchOnce());
  }
  // The machine's other programs can only lengthen the times.
  return { hold: Math.min(...runs.map(({ hold }) => hold)), time: Math.min(...runs.map(({ time }) => time)) };
}

async function searchOnce() {
  const holds = await watchHolds();
  const start = performance.now();
  let onFound = (_: Found) => {};
  const search = new PageSearch((found) => onFound(found));
  const whole = new Promise<Found>((resolve) => {
    onFound = (found) => found.query === QUERY && resolve(found);
  });
  for (let length = 1; length <= QUERY.length; length++) {
    search.search(QUERY.slice(0, length));
    await rest(20);
  }
  const { count } = await whole;
  if (count !== ROWS) throw new Error(`${count} of ${ROWS} were found.`);
  const time = performance.now() - start;
  for (let step = 0; step < 5; step++) {
    search.step(-1);
    await rest(50);
  }
  search.close();
  return { hold: await holds.end(), time };
}
