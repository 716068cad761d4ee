import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { findBrowser } from '../../platform/shell/src/find-browser.mjs';
import { type Application, launch } from './launch';
import { Person } from './page';

/** Looks like a private key, but is put together here, so that secret scanners don't report this file. */
const privateKey = ['BEGIN', 'MIIE'.padEnd(200, 'q7RxT2mWz9KbV4nLc8Yd'), 'END']
  .map((part) => (/^(BEGIN|END)$/.test(part) ? `-----${part} PRIVATE KEY-----` : part))
  .join('\n');

/** Longer than an Escape could still be meant for the question that has just gone. */
const SETTLING_MS = 700;

let programs: string;
let application: Application;
let me: Person;
const activity = () => me.page.getByRole('status', { name: 'Activity' }).innerText();

beforeAll(async () => {
  programs = await mkdtemp(join(tmpdir(), 'vorn-microphone-'));
  const browser = join(programs, 'browser');
  await writeFile(browser, `#!/bin/sh\nexec '${findBrowser()}' --use-fake-device-for-media-stream "$@"\n`, {
    mode: 0o755,
  });
  application = await launch({ env: { VORN_CHROMIUM: browser }, transcriber: 'echo Dear guests' });
  me = new Person(application);
  await me.newThread();
  await me.say('sleep');
  await vi.waitFor(async () => expect(await activity()).toBe('using tools'));
});
afterAll(async () => {
  await application.close();
  await rm(programs, { recursive: true });
});

test('what somebody says while Space is held is written down, and Escape ends that alone', async () => {
  await me.message().fill('Hello.');
  await me.dictate(() => me.page.keyboard.press('Escape'));
  await vi.waitFor(
    async () => {
      await me.dictate(); // a busy machine may open the microphone too late to hear anything
      // The text of an earlier attempt may come only now.
      await expect.poll(() => me.textIn(me.message()), { timeout: 3000 }).toMatch(/^Hello\.( +Dear guests)+$/);
    },
    { timeout: 60_000 },
  );
  expect(await activity()).toBe('using tools');
  await me.message().fill('');
});

test('a private key waits for a word, and one that is pasted right after Enter does not go along', async () => {
  const { keyboard } = me.page;
  await me.message().fill('Good morning');
  await keyboard.press('Enter');
  await keyboard.insertText(privateKey);
  await me.queue().getByText('Good morning').waitFor();
  expect(await me.textIn(me.message())).toBe(privateKey);

  await wait(SETTLING_MS); // a second Enter at once does nothing
  await keyboard.press('Enter');
  await me.secretWarning().waitFor();
  await keyboard.press('Escape');
  await me.secretWarning().waitFor({ state: 'detached' });
  expect(await me.textIn(me.message())).toBe(privateKey);
  expect(await activity()).toBe('using tools');

  await keyboard.press('Enter');
  await me.sendAnyway();
  await me.queue().getByText('BEGIN PRIVATE KEY').waitFor();
  expect(await me.textIn(me.message())).toBe('');
  await wait(SETTLING_MS);
  await keyboard.press('Escape');
  await vi.waitFor(async () => expect(await activity()).not.toBe('using tools'));
});
