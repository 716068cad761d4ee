import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { FindBar } from '../components/ui/find-in-page/find-bar';
import { ACTIVE_HIGHLIGHT } from '../components/ui/find-in-page/highlights';
import { raiseBridgeEvent } from '../gallery/bridge-stand-in';
import { DiffBlock } from './diff-block';
import '../styles/app.css';

const lines = (count: number, word = 'line') =>
  Array.from({ length: count }, (_, index) => `const ${word}${index} = ${index};\n`).join('');

/** "3-gone", "3+new" and "4 same": each line with its number, a gap as "…". */
const shown = (place: Element) =>
  [...place.querySelectorAll('.diff-lines, .diff-gap')].flatMap((run) => {
    if (run.matches('.diff-gap')) return ['…'];
    const sign = run.matches('ins') ? '+' : run.matches('del') ? '-' : ' ';
    const numbers = [...run.querySelectorAll('[data-number]')].map((number) => number.getAttribute('data-number'));
    return (run.textContent ?? '')
      .split('\n')
      .slice(0, -1)
      .map((line, index) => `${numbers[index]}${sign}${line}`);
  });

const ten = 'a\nb\nc\nd\ne\nf\ng\nh\ni\nj';

test.each([
  { what: 'a change', old: 'a\nb\nc', now: 'a\nx\ny\nc', start: 40, rows: ['40 a', '41-b', '41+x', '42+y', '43 c'] },
  { what: 'a deletion', old: 'a\nb', now: '', start: 40, rows: ['40-a', '41-b'] },
  { what: 'a beginning', old: '', now: 'a\n\n', start: undefined, rows: ['1+a', '2+'] },
  { what: 'old line ends', old: 'a\rb', now: 'a\rc', start: 1, rows: ['1 a', '2-b', '2+c'] },
  {
    what: 'no change',
    old: ten,
    now: ten,
    start: 1,
    rows: [...ten.split('\n')].map((line, index) => `${index + 1} ${line}`),
  },
  {
    what: 'lines left out',
    old: ten,
    now: `${ten}k`,
    start: 11,
    rows: ['…', '16 f', '17 g', '18 h', '19 i', '20-j', '20+jk'],
  },
])('shows $what with the numbers of the file', async ({ old, now, start, rows }) => {
  const { container } = await render(<DiffBlock name="a.txt" oldString={old} newString={now} startLine={start} />);
  expect(shown(container)).toEqual(rows);
});

test('opens the lines that were left out', async () => {
  const screen = await render(<DiffBlock name="a.txt" oldString={ten} newString={`${ten}k`} expandable />);
  await screen.getByRole('button', { name: '5 unmodified lines' }).click();
  expect(shown(screen.container)).toHaveLength(11);
});

test('a long diff has its height at once, and its lines as far as somebody scrolls', async () => {
  const { container } = await render(
    <div className="h-75 overflow-auto">
      <DiffBlock name="a.ts" oldString={lines(1000)} newString={lines(1000, 'now')} />
      <div className="h-[5000px]" />
    </div>,
  );
  const box = container.firstElementChild as HTMLElement;
  const { scrollHeight } = box;
  const shownLines = () => container.querySelectorAll('[data-number]').length;
  const colors = () => container.querySelector('del span[style]');
  await vi.waitFor(() => expect(shownLines()).toBeGreaterThan(60));
  await vi.waitFor(() => expect(colors()).not.toBeNull());
  expect(shownLines()).toBeLessThan(400);

  box.scrollTop = scrollHeight - 5400;
  await expect.poll(shownLines).toBe(2000);
  expect(box.scrollHeight).toBe(scrollHeight);

  box.scrollTop = scrollHeight;
  await vi.waitFor(() => expect(shownLines()).toBeLessThan(100));
  expect(box.scrollHeight).toBe(scrollHeight);
  box.scrollTop = 0;
  await vi.waitFor(() => expect(colors()).not.toBeNull());
});

test('words are found in all lines of a long diff, and come into view though lines above turn out higher', async () => {
  const text = Array.from(
    { length: 1000 },
    (_, index) => `${index % 300 ? 'hay ' : 'needle '}${'wraps '.repeat(20)}\n`,
  );
  const { container } = await render(
    <main className="mt-20 h-75 w-80 overflow-auto">
      <DiffBlock name="a.txt" oldString="" newString={text.join('')} />
    </main>,
  );
  await render(<FindBar />);
  raiseBridgeEvent('onMenuFind');
  await userEvent.keyboard('needle');
  const status = page.getByRole('search').getByRole('status');
  await expect.element(status).toHaveTextContent('1 of 4');
  await userEvent.keyboard('{Shift>}{Enter}{/Shift}');
  await expect.element(status).toHaveTextContent('4 of 4');
  const box = container.querySelector('main')?.getBoundingClientRect() ?? new DOMRect();
  const isInView = () => {
    const [match] = CSS.highlights.get(ACTIVE_HIGHLIGHT) ?? [];
    const line = match?.startContainer.parentElement;
    const number = line?.querySelector('[data-number="901"]')?.getBoundingClientRect();
    return number && number.top >= box.top && number.bottom <= box.bottom;
  };
  await expect.poll(isInView).toBe(true);
});
