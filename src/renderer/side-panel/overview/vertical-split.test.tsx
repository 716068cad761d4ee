import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import OverviewSamples from './overview.samples';
import '../../styles/app.css';

test('the line between the halves can be dragged, folds the lower one and brings it back', async () => {
  await render(<OverviewSamples />);
  const line = page.getByRole('separator').element();
  const box = line.parentElement as HTMLElement;
  const { top, height } = box.getBoundingClientRect();
  const point = (type: string, y: number, target: EventTarget = window) =>
    target.dispatchEvent(new PointerEvent(type, { bubbles: true, clientY: top + y, button: 0 }));
  const upper = async () => {
    await Promise.all(box.getAnimations({ subtree: true }).map(({ finished }) => finished));
    return Math.round(box.firstElementChild?.clientHeight ?? 0);
  };
  const press = () => point('pointerdown', 0, line);
  const folded = height - 40;
  expect(await upper()).toBe(Math.round(height * 0.55));

  press();
  await expect.poll(() => document.body.style.cursor).toBe('row-resize');
  point('pointermove', 130);
  await expect.poll(upper).toBe(130);
  point('pointermove', height - 99);
  await expect.poll(upper).toBe(folded);
  point('pointermove', 150); // collapsing has ended the drag
  await expect.poll(() => document.body.style.cursor).toBe('');
  expect(await upper()).toBe(folded);

  press();
  await expect.poll(() => document.body.style.cursor).toBe('row-resize');
  point('pointermove', height - 50);
  expect(await upper()).toBe(folded);
  point('pointermove', 150);
  await expect.poll(upper).toBe(150);
  point('pointerup', 150);

  await userEvent.tab();
  await userEvent.keyboard('{Home}');
  await expect.poll(upper).toBe(Math.round(height * 0.15));
});
