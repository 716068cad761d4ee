/*
 * Renders a component whose selectors build new objects on every call, and counts its draws to
 * show that `useStableSelector` ties redraws to changed data.
 */
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { useVornStore } from './session/session-scope';
import { useStableSelector } from './stable-selector';
import { useStoreView } from './store-view';
import { openTestWindow } from './test-window';

let draws = 0;

function Facts() {
  draws += 1;
  // A new Set is never identical to the last one, so without the wrapper every store update would
  // look like a change.
  const zones = useVornStore(useStableSelector(({ timezone }) => new Set([timezone])));
  const facts = useStoreView(
    useStableSelector(({ app, domain }) => [{ width: app.leftSidebarWidth }, { model: domain.defaultModelId }]),
  );
  return JSON.stringify([...zones, ...facts]);
}

test('a screen that derives lists is drawn again only when what they hold changes', async () => {
  const { setApp, setDomain } = openTestWindow();
  setApp({ leftSidebarWidth: 300 });
  setDomain({ timezone: 'UTC', defaultModelId: 'small' });
  const { container } = await render(<Facts />);
  expect(container.textContent).toBe('["UTC",{"width":300},{"model":"small"}]');
  const before = draws;
  // Neither selector reads these two fields, so their results hold equal data.
  setDomain({ globalInstructions: 'Be brief.' });
  setApp({ defaultWorkdir: '/tmp' });
  // Gives an unwanted redraw a frame to happen before the count is compared.
  await new Promise(requestAnimationFrame);
  expect(draws).toBe(before);
  setDomain({ timezone: 'Asia/Tokyo' });
  setApp({ leftSidebarWidth: 320 });
  setDomain({ defaultModelId: 'large' });
  await expect.poll(() => container.textContent).toBe('["Asia/Tokyo",{"width":320},{"model":"large"}]');
});
