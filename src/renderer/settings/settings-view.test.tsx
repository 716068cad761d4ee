import type { GatewayCall } from '@vorn/client-core/store/test-store';
import type { ChangelogEntry } from '@vorn/gateway-api/changelog';
import { SessionSchema } from '@vorn/gateway-api/session';
import type { DesktopBridge } from '@vorn/shared/bridge';
import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { createBridgeStandIn } from '../gallery/bridge-stand-in';
import { useStore } from '../store/app-store';
import { api } from '../store/gateway/api';
import { openTestWindow } from '../store/test-window';
import { SettingsView } from './settings-view';
import '../styles/app.css';

const session = (user: object) => SessionSchema.parse({ user: { name: 'Ada', ...user }, client: {} });

interface Options {
  user?: object;
  bridge?: Partial<DesktopBridge>;
  answer?(call: GatewayCall): unknown;
  updateCohort?: 'prod' | 'staging';
}

async function open(tab: string, { user = {}, bridge, answer, updateCohort = 'prod' }: Options = {}) {
  vi.stubGlobal('desktopBridge', createBridgeStandIn({ getKeepRunningInBackground: async () => false, ...bridge }));
  vi.spyOn(console, 'warn').mockReturnValue(); // refused requests are logged
  const window = openTestWindow({ store: useStore, answer });
  window.setDomain({ user: session(user).user });
  window.setApp({ updateCohort });
  const { unmount } = await render(
    <div style={{ position: 'relative', height: 600 }}>
      <SettingsView tab={tab} />
    </div>,
  );
  onTestFinished(unmount); // before the session ends
  return { ...window, unmount };
}

const control = (name: string) => page.getByRole('switch', { name, exact: true });
const button = (name: string | RegExp) => page.getByRole('button', { name });

test.each([
  ['flags', { is_internal: true }, 'Feature Flags'],
  ['flags', {}, 'Preferences'],
  ['elsewhere', {}, 'Preferences'],
])('%s for %j is the page %s', async (tab, user, title) => {
  await open(tab, { user });
  await expect.element(page.getByRole('heading', { level: 1 })).toHaveTextContent(title);
});

test('every switch of the window changes its own setting, and the theme is chosen from a menu', async () => {
  const { app } = await open('settings');
  const switches = {
    'Chat notifications': 'threadNotifications',
    'System notifications': 'systemNotifications',
    'Auto-save files': 'fileAutoSave',
    'Scope tabs to workspace': 'workspaceScopedTabs',
    'Compact terminal calls': 'compactTerminalCalls',
  } as const;
  for (const [name, setting] of Object.entries(switches)) {
    const before = app();
    await control(name).click();
    const changed = Object.values(switches).filter((other) => app()[other] !== before[other]);
    expect(changed).toEqual([setting]);
    await expect.element(control(name)).toHaveAttribute('aria-checked', String(app()[setting]));
  }
  await button('Theme System').click();
  await button('Dark').click();
  await expect.element(button('Theme Dark')).toBeVisible();
  expect(app().colorSchemeOverride).toBe('dark');
});

test('a switch of this machine goes back when the machine refuses', async () => {
  const setKeepRunningInBackground = vi.fn(async () => {}).mockRejectedValueOnce(new Error('The disk is full'));
  const getKeepRunningInBackground = vi.fn(async () => false).mockRejectedValueOnce(new Error('no answer'));
  const { app } = await open('settings', { bridge: { getKeepRunningInBackground, setKeepRunningInBackground } });
  const keepsRunning = control('Keep running in background');
  await keepsRunning.click();
  await vi.waitFor(() => expect(setKeepRunningInBackground).toHaveBeenCalledOnce());
  await expect.element(keepsRunning).not.toBeChecked();
  expect(app().toasts).toEqual([]);
  await keepsRunning.click();
  await expect.element(keepsRunning).toBeChecked();
  expect(setKeepRunningInBackground.mock.calls).toEqual([[true], [true]]);
});

test('seven quick clicks on the version show the update channel, and seven more leave it', async () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  onTestFinished(() => void vi.useRealTimers());
  const { app } = await open('settings');
  const [release, commit] = __VORN_CLIENT_VERSION__.split('+');
  const version = page.getByText(new RegExp(`^${release}`));
  const channel = button(/^Update channel/);
  const tap = async (times: number) => {
    for (let count = 0; count < times; count++) await version.click();
  };
  await expect.element(version).not.toHaveTextContent(`+${commit}`);
  await tap(6);
  vi.advanceTimersByTime(3000);
  await tap(1);
  await expect.element(channel).not.toBeInTheDocument();
  await tap(6);
  await channel.click();
  await button('Staging').click();
  await expect.element(version).toHaveTextContent(`${release}+${commit} (Staging)`);
  await tap(7);
  await expect.element(channel).not.toBeInTheDocument();
  expect(app().updateCohort).toBe('prod');
});

test('who takes their updates from another channel sees so at once', async () => {
  await open('settings', { updateCohort: 'staging' });
  await expect.element(button('Update channel Staging')).toBeVisible();
});

test.each([
  [{}, {}, []],
  [{ b: true, a: false }, {}, ['a false', 'b true']],
  [{ b: true, hidden: true }, { b: 'Boats', z: 'Anchors', c: '' }, ['Anchors false', 'Boats true', 'c false']],
])('of the experiments %j with the labels %j, %j show', async (featureFlags, featureFlagLabels, shown) => {
  const { setDomain } = await open('flags', { user: { is_internal: true } });
  setDomain({ featureFlags, featureFlagLabels });
  const rows = () =>
    page
      .getByRole('switch')
      .elements()
      .map((element) => `${element.ariaLabel} ${element.ariaChecked}`);
  await expect.poll(rows).toEqual(shown);
  await expect.poll(() => page.getByText('No flags').elements().length).toBe(shown.length === 0 ? 1 : 0);
});

const entry = (publishedAt: string) =>
  ({
    slug: publishedAt,
    title: `News of ${publishedAt}`,
    publishedAt,
    body: 'Boats\nand piers',
    imagePath: null,
  }) as ChangelogEntry;

test('whoever leaves the changelog has seen it', async () => {
  vi.spyOn(api.changelog, 'list').mockResolvedValue([entry('2026-10-07'), entry('2026-09-01')]);
  const { setDomain, calls, unmount } = await open('changelog');
  setDomain({ lastSeenChangelogAt: '2026-10-01T08:00:00Z' });
  const [news, old] = [page.getByRole('article').first(), page.getByRole('article').last()];
  await expect.element(news).toHaveTextContent('News of 2026-10-07Oct 7, 2026UnreadBoats and piers');
  await expect.element(old).toHaveTextContent('News of 2026-09-01Sep 1, 2026Boats and piers');
  const sent = () => calls.filter(({ method }) => method === 'PATCH').map(({ body }) => body);
  expect(sent()).toEqual([]);
  await unmount();
  await expect.poll(sent).toEqual([{ mark_changelog_seen: true }]);
});

test('a changelog that could not be loaded is empty', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  vi.spyOn(api.changelog, 'list').mockRejectedValue(new Error('no answer'));
  await open('changelog');
  await expect.element(page.getByText('Nothing here yet.')).toBeVisible();
});
