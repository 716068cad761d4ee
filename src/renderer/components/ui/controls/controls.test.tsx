import { Zap } from 'lucide-react';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { Button } from './button';
import { Meter } from './meter';
import { MonoPill } from './mono-pill';
import { TextArea, TextField } from './text-field';
import '../../../styles/app.css';

const LONG = 'https://tides.skerry.example/'.repeat(4);

test.each([
  { name: 'field', Field: TextField },
  { name: 'text area', Field: TextArea },
])('a $name says what it is for, and why its value is refused', async ({ Field }) => {
  const field = page.getByRole('textbox', { name: 'Description', exact: true });
  const note = <span id="note">Markdown</span>;
  const withError = (error?: string) => (
    <>
      <Field label="Description" aria-describedby="note" defaultValue="Tide tables" error={error} />
      {note}
    </>
  );
  const { rerender } = await render(withError());
  await expect.element(field).toHaveAccessibleDescription('Markdown');
  await expect.element(field).toBeValid();
  await rerender(withError('Too short.'));
  await expect.element(field).toHaveAccessibleDescription('Too short.');
  await expect.element(field).toBeInvalid();
  await page.getByText('Description').click();
  await expect.element(field).toHaveFocus();
});

test.each([
  { percent: 0, value: '0%', now: '0', filled: 0 },
  { percent: 64.9, value: '64%', now: '64.9', filled: 64.9 },
  { percent: 100, value: '100%', now: '100', filled: 100 },
  { percent: 120, value: '120%', now: '100', filled: 100 },
])('a meter at $percent reads $value and is filled to $filled', async ({ percent, value, now, filled }) => {
  await render(<Meter icon={Zap} label="Standard" percent={percent} />);
  const meter = page.getByRole('meter', { name: 'Standard', exact: true });
  await expect.element(meter).toHaveTextContent(`Standard${value}`);
  await expect.element(meter).toHaveAttribute('aria-valuetext', value);
  await expect.element(meter).toHaveAttribute('aria-valuenow', now);
  const track = meter.element().lastElementChild as Element;
  const [all, bar] = [track, track.firstElementChild as Element].map((part) => part.getBoundingClientRect().width);
  expect((100 * (bar ?? 0)) / (all ?? 0)).toBeCloseTo(filled, 0);
});

test('a meter of something unknown is no meter yet', async () => {
  await render(<Meter icon={Zap} label="Standard" percent={undefined} />);
  await expect.element(page.getByText('-', { exact: true })).toBeVisible();
  expect(page.getByRole('meter').query()).toBeNull();
});

test('what is too long for its place wraps, or ends in dots', async () => {
  await render(
    <div data-testid="narrow" className="w-50 overflow-hidden">
      <TextArea label={LONG} error={LONG} defaultValue={LONG} />
      <Meter icon={Zap} label={LONG} percent={64} />
      <p>
        in <MonoPill>{LONG}</MonoPill>
      </p>
    </div>,
  );
  const narrow = page.getByTestId('narrow').element();
  expect(narrow.scrollWidth).toBe(narrow.clientWidth);
  const area = page.getByRole('textbox').element();
  expect(area.scrollWidth).toBe(area.clientWidth);
});

test('a key chip is no part of a button’s name', async () => {
  await render(<Button hotkey="Ctrl+Enter">Create</Button>);
  const button = page.getByRole('button', { name: 'Create', exact: true });
  await expect.element(button).toHaveAttribute('aria-keyshortcuts', 'Control+Enter');
});
