import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { Checkbox } from './checkbox';

test('a tick is no click on the row, and tells which keys were held', async () => {
  const onRow = vi.fn();
  const onChange = vi.fn();
  await render(
    // biome-ignore lint/a11y/noStaticElementInteractions: stands for any row
    // biome-ignore lint/a11y/useKeyWithClickEvents: stands for any row
    <div onClick={onRow}>
      <Checkbox aria-label="Select" checked={false} onChange={({ shiftKey }) => onChange(shiftKey)} />
    </div>,
  );
  await page.getByRole('checkbox', { name: 'Select', checked: false }).click({ modifiers: ['Shift'] });
  expect(onChange).toHaveBeenCalledExactlyOnceWith(true);
  expect(onRow).not.toHaveBeenCalled();
});
