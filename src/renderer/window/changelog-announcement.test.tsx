import type { ChangelogEntry } from '@vorn/gateway-api/changelog';
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { useStore } from '../store/app-store';
import { reachability } from '../store/gateway/reachability';
import { openTestWindow } from '../store/test-window';
import { ChangelogAnnouncement } from './changelog-announcement';
import '../styles/app.css';

const entry = (slug: string, publishedAt: string, change: Partial<ChangelogEntry> = {}): ChangelogEntry => ({
  ...{ slug, title: slug, publishedAt, body: `About ${slug}`, announce: true },
  ...{ demo: null, tryPrompt: null, minClientVersion: null, imagePath: null, ...change },
});
const ENTRIES = [
  entry('Goals', '2026-10-07', { tryPrompt: 'Make it fast', imagePath: '/nowhere.svg' }),
  entry('Queue', '2026-10-06'),
  entry('Small things', '2026-10-05', { announce: false }),
  entry('Old', '2026-09-01'),
];

const dialog = page.getByRole('dialog');
const isDecided = () => useStore.getState().changelogAnnouncedThisLaunch;

async function start({ lastSeenChangelogAt = '2026-10-01T08:00:00Z' as string | null, entries = ENTRIES } = {}) {
  const window = openTestWindow({ store: useStore, answer: () => ({}) });
  window.setDomain({ lastSeenChangelogAt });
  const fetchChangelog = async () => window.setApp({ changelogEntries: [...entries] });
  window.setApp({ fetchChangelog });
  const { unmount } = await render(
    <>
      <textarea aria-label="Message" />
      <ChangelogAnnouncement />
    </>,
  );
  onTestFinished(unmount); // before the session ends
  return window;
}

/** Lets time pass in which nobody does anything. */
async function pass(ms: number) {
  vi.advanceTimersByTime(ms);
  await new Promise((drawn) => requestAnimationFrame(() => requestAnimationFrame(drawn)));
}

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'performance'] });
  vi.spyOn(document, 'hasFocus').mockReturnValue(true);
});
afterEach(() => vi.useRealTimers());

test('shows what is new and announced, and then no more', async () => {
  const { domain } = await start();
  await pass(2000);
  await expect.element(dialog).toBeVisible();
  const headings = page.getByRole('heading', { level: 3 }).elements();
  expect(headings.map(({ textContent }) => textContent)).toEqual(['Goals', 'Queue']);

  await userEvent.keyboard('{Escape}');
  await expect.element(dialog).not.toBeInTheDocument();
  expect(Date.parse(domain().lastSeenChangelogAt ?? '')).toBeGreaterThan(Date.parse('2026-10-07'));
  expect(isDecided()).toBe(true);
});

test('a changelog that could not be loaded comes after the outage', async () => {
  const entries: typeof ENTRIES = [];
  const { app } = await start({ entries });
  entries.push(...ENTRIES);
  reachability.noteOutage();
  reachability.tellOfAnswer();
  await pass(1000);
  expect(app().changelogEntries).toEqual(ENTRIES);
});

test('waits until the person has written what they were writing', async () => {
  await start();
  const message = page.getByRole('textbox');
  await message.fill('Hel');
  await pass(1900);
  await userEvent.keyboard('lo');
  await pass(1900);
  await pass(10_000); // the user thinks
  expect(dialog.query()).toBeNull();
  await message.clear();
  await pass(1900);
  dispatchEvent(new PointerEvent('pointermove')); // the user is about to click
  await pass(1900);
  expect(dialog.query()).toBeNull();
  await pass(100);
  await expect.element(dialog).toBeVisible();
  await expect.element(message).toHaveValue('');
});

test('what was seen in one window is not shown in another', async () => {
  await start();
  const other = new BroadcastChannel('vorn:changelog-seen');
  onTestFinished(() => other.close());
  await pass(1000);
  other.postMessage(null);
  await expect.poll(isDecided).toBe(true);
  await pass(3000);
  expect(dialog.query()).toBeNull();
});

test('a novelty can be tried: its message is written, and not sent', async () => {
  const { app, calls } = await start();
  await pass(2000);
  await page.getByRole('button', { name: 'Try it' }).click();
  await expect.element(dialog).not.toBeInTheDocument();
  expect(app().inputDraft(`newThread:${app().selectedTabId}`)).toBe('Make it fast');
  expect(calls.map(({ method, path }) => `${method} ${path}`)).toEqual(['PATCH /api/settings']);
});

test.each([
  ['nobody knows what was seen', { lastSeenChangelogAt: null }, false],
  ['nothing new is announced', { lastSeenChangelogAt: '2026-10-07T00:00:00Z' }, true],
  ['the changelog could not be loaded', { entries: [] }, true],
])('stays away while %s', async (_, options, decided) => {
  await start(options);
  await pass(3000);
  expect(dialog.query()).toBeNull();
  expect(isDecided()).toBe(decided);
});

test('newcomers are left alone until the next start', async () => {
  const { setApp, setDomain } = await start({ lastSeenChangelogAt: null });
  setApp({ hasCompletedOnboarding: false });
  setDomain({ lastSeenChangelogAt: '2026-10-01T08:00:00Z' });
  await pass(0);
  expect(isDecided()).toBe(true);
  setApp({ hasCompletedOnboarding: true });
  await pass(3000);
  expect(dialog.query()).toBeNull();
});
