/*
 * Renders the sign-in card and the update screen in a browser and drives them through the two
 * stores they read, with `desktopBridge` stubbed. Timeouts run on a fake clock, so the waits of 5
 * and 30 seconds pass at once.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { useStore } from '../store/app-store';
import { policyBricks } from '../store/session/window-lock';
import { SignIn } from './sign-in';
import { UpdateRequiredView } from './update-required-view';

const button = (name: string) => page.getByRole('button', { name });

beforeEach(() => {
  // Only timeouts are faked. Promises and animation frames run as usual, so rendering goes on
  // while the clock stands still.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  useStore.setState(useStore.getInitialState());
});
afterEach(() => {
  vi.useRealTimers();
  // This store is separate from the app store, so the reset in `beforeEach` doesn't reach it.
  policyBricks.getState().clear();
  vi.unstubAllGlobals();
});

test('the card says what people should know, and offers a way back from a browser that takes long', async () => {
  const message = 'Start gnome-keyring.';
  vi.stubGlobal('desktopBridge', {
    ...desktopBridge,
    getSecureStorageStatus: async () => ({ available: false, message }),
  });
  useStore.setState({ isAuthenticated: false, isSignInInDoubt: true });
  await render(<SignIn isLeaving={false} />);
  await expect.element(page.getByRole('alert').first()).toHaveTextContent("The gateway can't be reached.");
  await expect.element(page.getByRole('alert').last()).toHaveTextContent(message);
  await expect.element(button('Sign in')).toBeEnabled();

  useStore.setState({ loginStage: 'inBrowser' });
  // Waiting for this lets the new stage render before the clock is moved.
  await expect.element(button('Sign in')).not.toBeInTheDocument();
  vi.advanceTimersByTime(4999);
  // The button is in the page all along, but `aria-hidden` until it is offered, and a query by
  // role skips hidden elements.
  expect(button('Cancel').query()).toBeNull();
  vi.advanceTimersByTime(1);
  await expect.element(button('Cancel')).toBeEnabled();
});

test('a retired version offers a check for updates, until one is there to install', async () => {
  const checkForUpdate = vi.fn(async () => {});
  const quitAndInstallUpdate = vi.fn(async () => {});
  vi.stubGlobal('desktopBridge', { ...desktopBridge, checkForUpdate, quitAndInstallUpdate });
  policyBricks.getState().noteClientRetired({ minVersion: null, currentVersion: '1.0.0' });
  await render(<UpdateRequiredView />);
  // The pattern spans the whole text, which shows that a null `minVersion` leaves out the
  // "required" part.
  await expect.element(page.getByText('1.0.0 installed')).toHaveTextContent(/^1.0.0 installed$/);

  await button('Check for updates').click();
  await expect.element(button('Checking…')).toBeDisabled();
  vi.advanceTimersByTime(30_000);
  checkForUpdate.mockRejectedValueOnce(new Error('no feed'));
  vi.spyOn(console, 'error').mockReturnValue();
  await button('Check for updates').click();
  await expect.poll(() => useStore.getState().toasts[0]?.title).toBe('Auto-updater unavailable');
  // The clock hasn't moved since the click, so it is the rejection that enables the button again,
  // not the timeout.
  await expect.element(button('Check for updates')).toBeEnabled();

  useStore.getState().setUpdateReadyVersion('2.0.0');
  await button('Restart to install').click();
  expect(quitAndInstallUpdate).toHaveBeenCalledOnce();
});
