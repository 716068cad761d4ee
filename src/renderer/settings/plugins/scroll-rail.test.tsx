/*
 * Scrolls a rail of three cards by keyboard and by button in a real browser, and checks that a
 * button exists just while there is something left on its side.
 */
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { ScrollRail } from './scroll-rail';
import '../../styles/app.css';

test('a rail goes to its end and back by keys and by its buttons', async () => {
  await render(
    <div style={{ width: 400, paddingRight: 24 }}>
      <ScrollRail>
        {['Quay', 'Pier', 'Dock'].map((name) => (
          <div key={name} style={{ width: 200 }}>
            {name}
          </div>
        ))}
      </ScrollRail>
    </div>,
  );
  const rail = page.getByRole('group', { name: 'Examples' });
  const [left, right] = ['Scroll left', 'Scroll right'].map((name) => page.getByRole('button', { name }));
  expect(left?.elements()).toEqual([]);
  await userEvent.tab();
  await expect.element(rail).toHaveFocus();
  await userEvent.keyboard('{ArrowRight}');
  // Scrolling may be animated, so the position is polled. The left button appears above 1 px.
  await expect.poll(() => rail.element().scrollLeft).toBeGreaterThan(1);

  // One step, 0.8 × 400 = 320 px, is more than the cards overflow, so a single click reaches the
  // end.
  await right?.click();
  await expect.poll(() => right?.elements()).toEqual([]);
  await left?.click();
  await expect.poll(() => rail.element().scrollLeft).toBe(0);
});
