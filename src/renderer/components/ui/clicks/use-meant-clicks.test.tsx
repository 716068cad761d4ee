import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { passTime } from '../../../keys/settled';
import { Button } from '../controls/button';
import { useMeantClicks } from './use-meant-clicks';

const click = vi.fn();

const List = ({ rows }: { rows: string[] }) => (
  <ul {...useMeantClicks(rows)}>
    {rows.map((row) => (
      <li key={row} data-place={row}>
        <Button onClick={() => click(row)}>{row}</Button>
      </li>
    ))}
  </ul>
);

const drawn = () => new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(resolve)));

test('a row that has moved ignores a click at first, and takes the next; one that has not moved takes all', async () => {
  const { rerender } = await render(<List rows={['One', 'Two']} />);
  await drawn();
  passTime(120_000);
  await rerender(<List rows={['One', 'New', 'Two']} />);
  await drawn();
  passTime(-60_000); // only the first row is old now, however busy the machine
  for (const name of ['One', 'New', 'Two']) await page.getByRole('button', { name }).click();
  expect(click.mock.calls).toEqual([['One']]);
  passTime(120_000);
  await page.getByRole('button', { name: 'Two' }).click();
  expect(click.mock.calls).toEqual([['One'], ['Two']]);
});
