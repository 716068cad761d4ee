import { expect, onTestFinished, test, vi } from 'vitest';
import { render, renderHook } from 'vitest-browser-react';
import { Modal } from '../components/ui/dialogs/modal';
import { raiseBridgeEvent } from '../gallery/bridge-stand-in';
import { useStore } from '../store/app-store';
import { openTestWindow } from '../store/test-window';
import { followDesktop, useDesktopCommands } from './follow-desktop';

test('the keys of the menu act on what is in view: no tab goes under a dialog, or under Home', async () => {
  const { app } = openTestWindow({ store: useStore });
  onTestFinished(followDesktop());
  raiseBridgeEvent('onMenuNewTab');
  raiseBridgeEvent('onMenuNewTab');
  const tabs = app().tabs;
  expect(tabs.length).toBeGreaterThan(1);

  const dialog = await render(<Modal onClose={() => {}}>Sure?</Modal>);
  for (const name of ['onMenuCloseTab', 'onMenuNewTab', 'onMenuNavigateBack', 'onMenuToggleSettings'] as const) {
    raiseBridgeEvent(name);
  }
  expect([app().tabs, app().appView]).toEqual([tabs, null]);
  await dialog.unmount();

  raiseBridgeEvent('onMenuToggleSettings');
  expect(app().appView?.type).toBe('settings');
  raiseBridgeEvent('onMenuToggleSettings');
  expect(app().appView).toBeNull();
  app().openPage({ type: 'home' });
  raiseBridgeEvent('onMenuCloseTab');
  expect(app().tabs).toEqual(tabs);
  app().closeAppView();
  raiseBridgeEvent('onMenuCloseTab');
  expect(app().tabs).toHaveLength(tabs.length - 1);
});

test('the menu also signs people out of a window that still loads, but nobody who is signed out', async () => {
  const { setApp } = openTestWindow({ store: useStore });
  const signOut = vi.fn();
  setApp({ isAuthenticated: true, signOut });
  const { act } = await renderHook(useDesktopCommands);
  raiseBridgeEvent('onMenuSignOut');
  await act(() => setApp({ isAuthenticated: false }));
  raiseBridgeEvent('onMenuSignOut');
  expect(signOut).toHaveBeenCalledOnce();
});
