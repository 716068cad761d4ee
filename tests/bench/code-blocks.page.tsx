import { createRoot } from 'react-dom/client';
import { CodeBlock } from '../../src/renderer/code/code-block';
import { rest, watchHolds } from './watch-holds';
import '../../src/renderer/styles/app.css';

const LINE = "export const seat = await hold('seat 1', { reason: 'payment' }); // for as long as it can be paid\n";
const CODE = `${LINE.repeat(10_000 / LINE.length)}// end`;
const PIECE = 20;

/**
 * Returns the longest that the first code in a language holds the page, and the longest that the same code does while
 * it streams in.
 */
export default async function measure() {
  const place = document.body.appendChild(document.createElement('div'));
  const root = createRoot(place);
  const show = (code: string) => root.render(<CodeBlock language="typescript">{code}</CodeBlock>);
  const isColored = () => [...place.querySelectorAll('span[style]')].at(-1)?.textContent === '// end';

  await rest(200);
  const holds = await watchHolds();
  show(CODE);
  while (!isColored()) await rest(20);
  const first = await holds.end();

  const growingHolds = await watchHolds();
  for (let length = PIECE; length < CODE.length; length += PIECE) {
    show(CODE.slice(0, length));
    await new Promise(requestAnimationFrame);
  }
  return { first, growing: await growingHolds.end() };
}
