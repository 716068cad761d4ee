/*
 * Runs the session hooks in a real browser against the module-wide running session and a bound app
 * store. Name shows whether a component was mounted anew or only drawn again, and Taste counts its
 * draws in a shared counter. Both tests start a session before they render, and the hook after
 * each test unmounts before it ends the session.
 */
import { useState } from 'react';
import { afterEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import { createAppStore } from '../app-state';
import { bindAppStore } from '../bound-app-store';
import { storeView, useStoreView } from '../store-view';
import { endSession, startSession, vornStore } from './running-session';
import { SessionScope, useVornStore } from './session-scope';

const user = {
  id: 'u',
  name: 'Ada',
  email: null,
  avatarUrl: null,
  plan: null,
  isInternal: false,
  hasBillingAccount: false,
};

afterEach(async () => {
  // Unmounted first, so that no component still reads the session when it ends.
  await cleanup();
  endSession();
});

let draws = 0;

function Name() {
  const name = useVornStore((state) => state.user?.name ?? 'Nobody');
  // useState keeps the value of the first draw, so this part changes only when the component is
  // mounted anew.
  const [first] = useState(name);
  return `${first}, now ${name}`;
}

function Taste() {
  draws += 1;
  return useStoreView(({ app, domain }) => `${domain.user?.name} likes it ${app.colorSchemeOverride}`);
}

test('screens keep nothing of an earlier session', async () => {
  startSession().store.setState({ user });
  const { container } = await render(
    <SessionScope>
      <Name />
    </SessionScope>,
  );
  await expect.poll(() => container.textContent).toBe('Ada, now Ada');
  vornStore().setState({ user: { ...user, name: 'Grace' } });
  await expect.poll(() => container.textContent).toBe('Ada, now Grace');
  startSession();
  await expect.poll(() => container.textContent).toBe('Nobody, now Nobody');
});

test('a view of both states is drawn again when what it shows changes', async () => {
  startSession().store.setState({ user });
  // Must come before bindAppStore below, as the view throws only until a store is bound.
  expect(storeView).toThrow('storeView read before store/index initialized');
  const appStore = createAppStore();
  appStore.setState({ colorSchemeOverride: 'dark' });
  bindAppStore(appStore);
  // Without a change in between, two reads give the same object.
  expect(storeView()).toBe(storeView());

  await render(<Taste />);
  await expect.element(page.getByText('Ada likes it dark')).toBeVisible();
  const before = draws;
  // Taste shows neither of these two fields, so changing them must not draw it again.
  appStore.setState({ leftSidebarWidth: 320 });
  vornStore().setState({ timezone: 'UTC' });
  // Waits for a frame, so that an unwanted draw would have happened before the count is compared.
  await new Promise(requestAnimationFrame);
  expect(draws).toBe(before);
  appStore.setState({ colorSchemeOverride: 'light' });
  await expect.element(page.getByText('Ada likes it light')).toBeVisible();
  vornStore().setState({ user: { ...user, name: 'Grace' } });
  await expect.element(page.getByText('Grace likes it light')).toBeVisible();
});
