import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { type Application, descendantsOf, launch } from './launch';

let application: Application;
const find = {
  button: (name: string) => application.page.getByRole('button', { name, exact: true }),
  message: () => application.page.getByRole('textbox', { name: 'Message' }),
  transcript: () => application.page.getByRole('log', { name: 'Transcript' }),
  activity: (text: string) => application.page.getByRole('status', { name: 'Activity' }).getByText(text),
  queue: () => application.page.getByRole('list', { name: 'Queue' }),
  prompt: () => application.page.getByRole('region', { name: 'Prompt' }),
};
const say = async (text: string) => {
  await find.message().fill(text);
  await find.button('Send').click();
};

beforeAll(async () => {
  application = await launch();
});
beforeEach(() => find.button('New thread').click());
afterAll(() => application.close());

test('signs in at the first start, and the agent works on this machine', async () => {
  await vi.waitUntil(() => application.log().includes('[toolbox] state: registered'), { timeout: 10_000 });
  await say('What is in this folder?');
  await find.transcript().getByText('What is in this folder?').waitFor();
  await find.transcript().getByText('list_files: success').waitFor();
  await find.activity('completed').waitFor();
});

test('shows an answer while it is written', async () => {
  const [beginning, end] = ['How bread rises', 'the more it tastes of something.'];
  const unfinished = find.transcript().filter({ hasText: beginning, hasNotText: end }).waitFor();
  await say('write about bread');
  await unfinished;
  await find.transcript().getByText(end).waitFor();
});

test('opens beside an answer what it mentions', async () => {
  const panel = application.page.getByRole('complementary', { name: 'Side panel' });
  await find.button('Why is the map slow on phones?').click();
  await find.button('draw-trails.ts').click();
  await panel.getByText('This device is offline.').waitFor();
  await find.transcript().getByText('Draw only the trails in view').click();
  await panel.getByText('Draw only the trails in view').waitFor();
  await panel.getByRole('button', { name: 'Close' }).click();
  expect(await panel.count()).toBe(0);
});

test('asks before a tool runs, and the agent takes up what was said meanwhile', async () => {
  await say('approval');
  await find.prompt().getByText('list_files').waitFor();
  await say('compact now');
  await find.queue().getByText('compact now').waitFor();
  await find.button('Allow').click();
  await find.transcript().getByText('Now there is room again.').waitFor();
  const text = await find.transcript().innerText();
  expect(text).toMatch(/list_files: success.*That was all\..*You: compact now/s);
  expect(await find.queue().count()).toBe(0);
});

test('lets several questions be answered, and an answer be changed', async () => {
  await say('questions');
  await find.button('Blue').click();
  await find.button('Next').click();
  await find.button('Back').click();
  await find.button('Green').click();
  await find.button('Next').click();
  await find.button('English').click();
  await find.button('French').click();
  await find.button('Next').click();
  await find.prompt().getByRole('textbox', { name: 'Answer' }).fill('With a wave');
  await find.button('Answer').click();
  await find
    .transcript()
    .getByText(/Green\s*English, French\s*With a wave/)
    .waitFor();
});

test('gives back what could not be sent', async () => {
  await application.fault({ match: '^POST /api/tasks$', status: 402, code: 'PAYMENT_REQUIRED' });
  await say('compact this');
  await application.page.getByRole('alert').getByText("You've reached your plan's usage limit.").waitFor();
  expect(await find.message().inputValue()).toBe('compact this');
  await find.button('Dismiss').click();
  await find.button('Send').click();
  await find.activity('completed').waitFor();
  expect(await application.page.getByRole('alert').count()).toBe(0);
});

test('sends a report of an issue from the menu', async () => {
  const { page } = application;
  for (const key of ['Alt', 'h', 'r', 'Enter']) await page.keyboard.press(key);
  await page.getByRole('textbox', { name: 'What happened?' }).fill('The map is slow');
  await find.button('Send report').click();
  await page.getByText(/^Sent as BUG-\d+$/).waitFor();
  await find.button('Close').click();
});

test('hands over to the running application when it is started once more', async () => {
  const { page, profile, gateway } = application;
  const second = spawn(process.execPath, [
    join(import.meta.dirname, '../../scripts/start.mjs'),
    ...['--headless', '--profile', profile, '--gateway-port', new URL(gateway).port],
  ]);
  expect(await once(second, 'exit')).toEqual([0, null]);
  expect(await page.evaluate(() => desktopBridge.getHostname())).not.toBe('');
});

test('outlives the terminal that started it', async () => {
  const { page, process: started } = application;
  started.stderr?.destroy();
  for (const address of ['file:///a', 'file:///b']) {
    await page.evaluate((refused) => desktopBridge.openExternal(refused), address); // writes a warning
  }
  expect(await page.evaluate(() => desktopBridge.getHostname())).not.toBe('');
});

test('has its page back after a crash, and locks no queued message that was being edited', async () => {
  const { page, attach } = application;
  await say('approval');
  await find.prompt().getByText('list_files').waitFor();
  await say('compact now');
  await find.queue().getByRole('button', { name: 'Edit' }).click();
  await find.queue().getByRole('textbox').waitFor();
  const session = await page.context().newCDPSession(page);
  const crashed = page.waitForEvent('crash');
  void session.send('Page.crash').catch(() => {}); // nobody is left to answer
  await crashed;
  await vi.waitFor(
    async () => {
      application.page = await attach();
      await find.button('New thread').waitFor({ timeout: 1000 });
    },
    { timeout: 20_000 },
  );
  expect(await application.page.evaluate(() => desktopBridge.getHostname())).not.toBe('');
  await find.queue().getByRole('button', { name: 'Cancel' }).click();
  await find.button('Allow').click();
  await find.transcript().getByText('Now there is room again.').waitFor();
});

// The last test, since it ends the application.
test('leaves nothing running when its main process is killed', async () => {
  const { process: started } = application;
  const running = () => descendantsOf(started.pid as number);
  const partOf = (part: string) => running().find(({ command }) => command.includes(part));
  await vi.waitUntil(() => partOf('out/toolbox/index.js'), { timeout: 10_000 });
  const before = running();

  process.kill(partOf('out/main/index.js')?.id as number, 'SIGKILL');
  await once(started, 'exit');
  const isThere = ({ id, command }: { id: number; command: string }) => {
    try {
      return readFileSync(`/proc/${id}/cmdline`, 'utf8').split('\0').join(' ').trim() === command.trim();
    } catch {
      return false;
    }
  };
  await vi.waitUntil(() => !before.some(isThere), { timeout: 5000 });
});
