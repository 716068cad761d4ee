import { SessionSchema } from '@vorn/gateway-api/session';
import axe from 'axe-core';
import { expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { createBridgeStandIn } from '../gallery/bridge-stand-in';
import { useStore } from '../store/app-store';
import { openTestWindow } from '../store/test-window';
import { SettingsSidebar } from './settings-sidebar';
import { LeftColumn } from './sidebar';
import '../styles/app.css';

const userWith = (fields: object) =>
  SessionSchema.parse({ user: { name: 'ada Byron', plan: 'max', ...fields }, client: {} }).user;

async function showSidebar(user: object | null = {}, answer?: () => unknown) {
  vi.stubGlobal('desktopBridge', createBridgeStandIn());
  const window = openTestWindow({ store: useStore, answer });
  window.setDomain({ user: user && userWith(user) });
  window.app().openPage({ type: 'settings', tab: 'models' });
  const { unmount } = await render(
    <div style={{ width: 300, height: 600, display: 'flex', flexDirection: 'column' }}>
      <SettingsSidebar />
    </div>,
  );
  onTestFinished(unmount); // before the session ends
  return window;
}

const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true });
const search = page.getByRole('textbox', { name: 'Search settings' });

test('a setting is found and opened by keyboard alone', async () => {
  const { app } = await showSidebar();
  await userEvent.keyboard('{Tab}{Tab}dark');
  await expect.element(button('Theme')).toBeVisible();
  await userEvent.keyboard('{Enter}');
  expect(app().appView).toEqual({ type: 'settings', tab: 'settings' });

  await search.fill('zzz');
  await expect.element(page.getByText('No matches')).toBeVisible();
  await userEvent.keyboard('{Enter}');
  await search.fill('worker');
  await userEvent.keyboard('{Tab}{Tab}{Enter}');
  expect(app().appView).toEqual({ type: 'settings', tab: 'devices' });
  await button('Clear').click();
  await expect.element(button('Devices')).toHaveAttribute('aria-current', 'page');
});

test('a double click opens the settings, and another one leaves them', async () => {
  vi.stubGlobal('desktopBridge', createBridgeStandIn());
  const { app } = openTestWindow({ store: useStore });
  const { unmount } = await render(
    <div style={{ height: 600, display: 'flex' }}>
      <LeftColumn row={{ current: null }} />
    </div>,
  );
  onTestFinished(unmount);
  await button('Settings').dblClick();
  expect(app().appView?.type).toBe('settings');
  await button('Back to app').last().dblClick();
  expect(app().appView?.type).not.toBe('settings');
});

test('pages for those who make the service are only theirs, and news of the changelog is marked', async () => {
  const { setApp, setDomain } = await showSidebar();
  await expect.element(button('Changelog')).toBeVisible();
  expect(button('Feature Flags').query()).toBeNull();
  setDomain({ user: userWith({ is_internal: true }), lastSeenChangelogAt: '2026-10-01T08:00:00Z' });
  setApp({ changelogEntries: [{ publishedAt: '2026-10-02' } as never] });
  await expect.element(button('Feature Flags')).toBeVisible();
  await expect.element(button(/^Changelog.*unread$/)).toBeVisible();
  expect((await axe.run()).violations.filter(({ id }) => !/^(region|landmark|page)/.test(id))).toEqual([]);
});

test.each([
  [{}, 'Account: ada Byron Max Plan', ['Report issue', 'Sign Out']],
  [{ plan: null, has_billing_account: true }, 'Account: ada Byron', ['Manage account', 'Report issue', 'Sign Out']],
  [null, 'Account: User', ['Report issue', 'Sign Out']],
])('the account of %j', async (user, name, rows) => {
  await showSidebar(user);
  (button(name).element() as HTMLElement).focus();
  await userEvent.keyboard(' ');
  await expect.element(button('Report issue')).toBeVisible();
  const menu = button('Report issue').element().parentElement;
  expect([...(menu?.querySelectorAll('button') ?? [])].map(({ textContent }) => textContent)).toEqual(rows);
});

test('the report takes the focus from the menu, and gives it back to the account', async () => {
  const { app } = await showSidebar();
  await button(/^Account/).click();
  await button('Report issue').click();
  expect(app().bugReportOpen).toBe(true);
  await expect.element(button(/^Account/)).toHaveFocus();
});

test('the user hears when the billing page can’t be opened', async () => {
  const { app } = await showSidebar({ has_billing_account: true });
  vi.spyOn(console, 'error').mockImplementation(() => {});
  vi.spyOn(globalThis, 'fetch').mockRejectedValue(new TypeError('Failed to fetch'));
  await button(/^Account/).click();
  await button('Manage account').click();
  await expect.poll(() => app().toasts.map(({ title }) => title)).toEqual(['Could not open billing']);
});

test.each([
  [30, '2 more days until your trial ends'],
  [5, 'Your trial ends today'],
  [-1, null],
  [Number.NaN, null],
])('a better plan on trial for %d hours more', async (hours, text) => {
  const { app, setDomain } = await showSidebar();
  const expiresAt = hours ? new Date(Date.now() + hours * 3_600_000).toISOString() : 'some day';
  const unused = { usagePct: 0 };
  setDomain({ usageQuota: { standard: unused, premium: unused, promo: { plan: 'max', expiresAt } } as never });
  const badge = page.getByRole('button', { name: /Free month/ });
  if (text === null) {
    await new Promise((drawn) => requestAnimationFrame(drawn));
    return expect(badge.query()).toBeNull();
  }
  await expect.element(badge).toHaveTextContent(text);
  await badge.click();
  expect(app().appView).toEqual({ type: 'settings', tab: 'plan' });
});
