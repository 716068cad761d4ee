import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { passTime, SETTLE_MS } from '../../../keys/settled';
import { useMeantClicks } from './use-meant-clicks';

const click = vi.fn();

const List = ({ rows }: { rows: string[] }) => (
  <ul {...useMeantClicks(rows.join(), '[data-stop]')}>
    {rows.map((row) => (
      <li key={row}>
        <button type="button" data-stop="" onClick={() => click(`stop ${row}`)}>
          {row}
        </button>
        <button type="button" onClick={() => click(`open ${row}`)}>
          Open {row}
        </button>
      </li>
    ))}
  </ul>
);

const drawn = () => new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(resolve)));
const press = (name: string) => page.getByRole('button', { name, exact: true }).click();
const taken = () => click.mock.calls.splice(0).flat();

test('a click that ends something waits until a list that changed by itself has stood there, and the next one does not', async () => {
  const { rerender } = await render(<List rows={['One', 'Two', 'Three']} />);
  await drawn();
  passTime(-60_000); // nobody can have seen the list, however busy the machine
  await press('One');
  await press('Open One');
  expect(taken()).toEqual(['open One']);

  passTime(120_000);
  await press('One');
  await rerender(<List rows={['Two', 'Three']} />);
  await drawn();
  passTime(SETTLE_MS / 2);
  await press('Two');
  expect(taken()).toEqual(['stop One', 'stop Two']);
});
