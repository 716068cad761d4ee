/*
 * Checks in a real browser that a hidden layer keeps its scroll position and doesn't take presses
 * from the layer it covers.
 */
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { KeptLayer } from './kept-layers';
import '../../styles/app.css';

test('a hidden layer keeps its scroll position, also when its text grows meanwhile', async () => {
  const layer = (isActive: boolean, height: number) => (
    <KeptLayer isActive={isActive}>
      <div data-testid="scroller" style={{ height: 200, overflow: 'auto' }}>
        <div style={{ height }} />
      </div>
    </KeptLayer>
  );
  const { getByTestId, rerender } = await render(layer(true, 2000));
  const scroller = getByTestId('scroller').element();
  scroller.scrollTop = 500;
  await rerender(layer(false, 2000));
  // Each state has to last for a frame, or the browser might never lay out the page with the layer
  // hidden.
  await new Promise(requestAnimationFrame);
  expect(scroller.checkVisibility()).toBe(false);
  await rerender(layer(false, 3000));
  await new Promise(requestAnimationFrame);
  await rerender(layer(true, 3000));
  await new Promise(requestAnimationFrame);
  expect(scroller.scrollTop).toBe(500);
});

test('a hidden layer lets presses through to what lies beneath', async () => {
  const { getByRole } = await render(
    <div style={{ position: 'fixed', inset: 0 }}>
      <KeptLayer isActive>
        <button type="button">Send</button>
      </KeptLayer>
      <KeptLayer isActive={false}>
        <button type="button">Hidden</button>
      </KeptLayer>
    </div>,
  );
  // The role query skips hidden content, so it finds a single button although two are mounted.
  const send = getByRole('button').element();
  const { x, y } = send.getBoundingClientRect();
  // The hidden layer comes later and would lie on top, were it not clipped.
  expect(document.elementFromPoint(x + 2, y + 2)).toBe(send);
});
