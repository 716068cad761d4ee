/*
 * Checks how the store adds, replaces and drops toasts, and how it words failures for the user.
 * Every test starts with an empty store and a silenced `console.error`, which also lets the tests
 * count what is logged.
 */
import { HttpError } from '@vorn/gateway-api/http-error';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { StoreApi } from 'zustand/vanilla';
import { type AppState, createAppStore } from '../app-state';

/**
 * Shadows the browser's global of the same name; here it is the store under test.
 */
let window: StoreApi<AppState>;
const app = () => window.getState();
const titles = () => app().toasts.map(({ title }) => title);

beforeEach(() => {
  window = createAppStore();
  vi.spyOn(console, 'error').mockReturnValue();
});
afterEach(() => {
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});

test('three toasts show at most, with those that hold a recording, and a renewed one keeps only its place', () => {
  for (const id of ['a', 'b', 'c', 'd']) app().upsertToast({ id, title: id, type: 'info', description: 'More' });
  app().upsertToast({ id: 'c', title: 'C', type: 'error' });
  expect(titles()).toEqual(['b', 'C', 'd']);
  // The renewed toast is replaced whole, not merged: its old description is gone.
  expect(app().toasts[1]).toEqual({ id: 'c', title: 'C', type: 'error' });
  // Adding `e` pushes out `b`. Toast `a` was already dropped when `d` came, so removing it changes
  // nothing.
  app().addToast({ title: 'e', type: 'info' });
  app().removeToast('a');
  expect(titles()).toEqual(['C', 'd', 'e']);
  app().addToast({ title: 'f', type: 'error', holds: 'What you dictated' });
  // When `i` arrives, `g` has to go although `f` is older, because `f` holds something.
  for (const title of ['g', 'h', 'i']) app().addToast({ title, type: 'info' });
  expect(titles()).toEqual(['f', 'h', 'i']);
  for (const title of ['j', 'k']) app().addToast({ title, type: 'error', holds: 'What you dictated' });
  // Three holding toasts fill the limit, yet the newest is still shown: `l` becomes a fourth, and
  // `m` then takes its place.
  for (const title of ['l', 'm']) app().addToast({ title, type: 'info' });
  expect(titles()).toEqual(['f', 'j', 'k', 'm']);
});

const refusal = (code: string) => new HttpError(400, { code, message: 'Said by the gateway', retryable: false }, null);
// A code with copy of its own gets that, another code the gateway's message, and an error without
// a code the fallback. The last two rows show no toast but are logged all the same.
test.each([
  ['known', refusal('RATE_LIMITED'), ['Too many requests — try again later.']],
  ['coded', refusal('PROMPT_ALREADY_ANSWERED'), ['Said by the gateway']],
  ['uncoded', new HttpError(502, null, null), ['It did not work.']],
  ['network', new TypeError('Failed to fetch'), ['It did not work.']],
  ['sign-in', refusal('UNAUTHORIZED'), []],
  ['quota', refusal('QUOTA_EXHAUSTED'), []],
])('a failure (%s) is told in words for users', (_, error, expected) => {
  app().notifyError('act', error, 'It did not work.');
  expect(titles()).toEqual(expected);
  expect(console.error).toHaveBeenCalledOnce();
});

test('rows that cannot be read are told of once for each list, with the update that may help', async () => {
  const quitAndInstallUpdate = vi.fn(async () => {
    throw new Error('no update');
  });
  vi.stubGlobal('desktopBridge', { quitAndInstallUpdate });
  app().notifyDropped('thread', 1);
  expect(titles()).toEqual(['1 thread couldn’t be displayed']);
  expect(app().toasts[0]?.actions).toBeUndefined();
  app().setUpdateReadyVersion('2.0.0');
  app().notifyDropped('thread', 2);
  expect(titles()).toEqual(['2 threads couldn’t be displayed']);
  // The click returns no promise and the install fails asynchronously, so the test has to poll for
  // the toast.
  app().toasts[0]?.actions?.[0]?.onClick();
  await vi.waitFor(() => expect(titles()).toContain('The update could not be installed.'));
});
