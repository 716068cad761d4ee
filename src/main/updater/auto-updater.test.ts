import { createDrivenClock, type DrivenClock } from '@vorn/gateway-api/driven-clock';
import type { RequestName } from '@vorn/shared/bridge';
import { Emitter } from '@vorn/shell/emitter';
import type { Updater, UpdaterEvents } from '@vorn/shell/updater';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { Bridge } from '../bridge';
import { FakeShell, type FakeWindow } from '../fake-shell';
import { AutoUpdater } from './auto-updater';

/** An updater that finds what the test offers. */
class FakeUpdater extends Emitter<UpdaterEvents> implements Updater {
  readonly version = '1.0.0';
  readonly baseURL = 'https://updates.example';
  readonly checked: string[] = [];
  offered: string | null = null;
  failure: Error | null = null;
  #feedURL = '';
  installOnQuit = vi.fn(async () => {});

  setFeedURL(url: string) {
    this.#feedURL = url;
  }

  async checkForUpdates() {
    this.checked.push(this.#feedURL);
    this.emit('checking');
    if (this.failure) {
      this.emit('error', this.failure.message);
      throw this.failure;
    }
    if (this.offered) this.emit('available', this.offered);
    else this.emit('notAvailable');
    return this.offered !== null;
  }
}

const HOUR_MS = 60 * 60_000;
const feedOf = (cohort: string) => `https://updates.example/desktop/channels/${cohort}/`;

let shell: FakeShell;
let clock: DrivenClock;
let page: FakeWindow;
let updater: FakeUpdater;
let replacement: string | null;
const restart = vi.fn(async () => true);

beforeEach(async () => {
  vi.spyOn(console, 'info').mockImplementation(() => {});
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  replacement = null;
  restart.mockClear();
  shell = new FakeShell();
  clock = createDrivenClock();
  page = await shell.createWindow({ path: '/' });
  updater = new FakeUpdater();
});
afterEach(() => vi.restoreAllMocks());

const open = (used: Updater | null = updater, isInstalled = false) =>
  new AutoUpdater({
    updater: used,
    bridge: new Bridge(shell),
    clock,
    activeWindow: () => shell.windows()[0] ?? null,
    installation: isInstalled ? { replacement: () => replacement } : null,
    restart,
  });
const ask = (name: RequestName, ...args: unknown[]) => shell.call(page, name, ...args);

test('a build that does not update itself says so, and does nothing', async () => {
  const application = open(null);
  expect(application.getUpdaterState()).toMatchObject({ status: 'disabled', enabled: false, feedURL: null });
  await ask('checkForUpdateManual');
  await ask('setUpdateCohort', 'staging');
  await expect(ask('setUpdateCohort', 'beta')).rejects.toThrow('updater-set-cohort: invalid cohort beta');
  await expect(ask('checkForUpdate')).rejects.toThrow('Nothing answers');
  await expect(ask('quitAndInstallUpdate')).rejects.toThrow('Nothing answers');
  expect(await application.installStagedUpdate()).toBe(false);
  expect(page.sent).toEqual([]);
});

test('the cohort decides where and how often to look', async () => {
  const application = open();
  await clock.advanceAsync(6 * HOUR_MS);
  expect(updater.checked.splice(0)).toEqual([feedOf('prod'), feedOf('prod')]);

  await ask('setUpdateCohort', 'prod');
  expect(updater.checked).toEqual([]);
  await ask('setUpdateCohort', 'staging');
  await clock.advanceAsync(HOUR_MS / 2);
  expect(updater.checked.splice(0)).toEqual(Array(3).fill(feedOf('staging')));
  expect(application.getUpdaterState()).toMatchObject({ status: 'not-available', feedURL: feedOf('staging') });

  await application.close();
  await clock.advanceAsync(HOUR_MS);
  expect(updater.checked).toEqual([]);
  expect(updater.installOnQuit).toHaveBeenCalledOnce();
});

test('only who asks hears that there is nothing new, and nobody that a check failed', async () => {
  open();
  await ask('checkForUpdate');
  expect(page.sent).toEqual([]);
  await ask('checkForUpdateManual');
  await clock.advanceAsync(0);
  expect(page.sent.splice(0)).toEqual([['onUpdateNotAvailable', { version: '1.0.0' }]]);

  updater.failure = new Error('no way to the feed');
  await clock.advanceAsync(6 * HOUR_MS);
  await ask('checkForUpdateManual');
  await clock.advanceAsync(0);
  expect(page.sent).toEqual([]);
});

test('a downloaded update is offered, to pages that load later as well, and installed on demand', async () => {
  const application = open();
  updater.offered = '1.1.0';
  await ask('checkForUpdate');
  updater.emit('progress', 40);
  expect(application.getUpdaterState()).toMatchObject({ status: 'downloading', downloadPercent: 40 });
  expect(await ask('getDownloadedUpdate')).toBeNull();
  expect(await application.installStagedUpdate()).toBe(false);

  updater.emit('downloaded', '1.1.0');
  expect(page.sent).toEqual([['onUpdateDownloaded', { version: '1.1.0' }]]);
  expect(await ask('getDownloadedUpdate')).toBe('1.1.0');

  restart.mockResolvedValueOnce(false);
  expect(await application.installStagedUpdate()).toBe(false);
  expect(await application.installStagedUpdate()).toBe(true);
});

test('a package that was installed over the running version is offered once, and starts on demand', async () => {
  const application = open(null, true);
  await clock.advanceAsync(60_000);
  expect(page.sent).toEqual([]);
  expect(await application.installStagedUpdate()).toBe(false);

  replacement = '1.1.0';
  await clock.advanceAsync(60_000);
  expect(page.sent).toEqual([['onUpdateDownloaded', { version: '1.1.0' }]]);
  expect(await ask('getDownloadedUpdate')).toBe('1.1.0');
  await ask('quitAndInstallUpdate');
  expect(restart).toHaveBeenCalledOnce();
});

test('a failure stays on record', async () => {
  const application = open();
  updater.failure = new Error('no way to the feed');
  await expect(ask('checkForUpdate')).rejects.toThrow('no way to the feed');
  expect(application.getUpdaterState().status).toBe('error');
  updater.failure = null;
  await ask('checkForUpdate');
  expect(application.getUpdaterState()).toMatchObject({ status: 'not-available', lastError: 'no way to the feed' });
});
