import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { passTime } from '../../../keys/settled';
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

const press = (name: string) => page.getByRole('button', { name, exact: true }).click();
const taken = () => click.mock.calls.splice(0).flat();

test('a click that ends something counts once people can have seen the list, and one that opens something at once', async () => {
  await render(<List rows={['One', 'Two']} />);
  passTime(-60_000); // nobody can have seen the list, however busy the machine
  await press('One');
  await press('Open One');
  expect(taken()).toEqual(['open One']);

  passTime(120_000);
  await press('One');
  expect(taken()).toEqual(['stop One']);
});
