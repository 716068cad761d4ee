import { mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { startGateway } from '@vorn/gateway/start-gateway';
import { send, TestClient } from '@vorn/gateway/test-client';
import { systemClock } from '@vorn/gateway-api/clock';
import { strFromU8, unzipSync } from 'fflate';
import { afterAll, beforeAll, expect, onTestFinished, test } from 'vitest';
import { openMcpServer } from '../gateway/mcp-server';
import { type Application, filesWith, launch, openGateway } from './launch';
import { leadBack, openOutsideBrowser } from './outside-browser';
import { Person } from './page';

const folder = mkdtempSync(join(tmpdir(), 'vorn-settings-'));
const profile = join(folder, 'profile');
const gatewayData = join(folder, 'gateway');

let browser: Awaited<ReturnType<typeof openOutsideBrowser>>;
let gateway: Awaited<ReturnType<typeof openGateway>>;
let application: Application;
/** Two windows of the same person. */
let here: Person;
let there: Person;
/** The account as another device of the same person sees it. */
let elsewhere: TestClient;

const start = async () => {
  application = await launch({ profile, gateway: gateway.url, env: browser.env });
  here = new Person(application);
  await here.threads().waitFor();
};

beforeAll(async () => {
  browser = await openOutsideBrowser();
  gateway = await openGateway({ gatewayData });
  elsewhere = await TestClient.signIn(gateway.url);
  await send(`${gateway.url}/_occasions`, 'POST', { archivedThreads: 3000 });
  await start();
  there = await here.openWindow();
  await there.threads().waitFor();
});
afterAll(async () => {
  await application.close();
  await Promise.all([gateway.close(), browser.close()]);
  rmSync(folder, { recursive: true });
});

test('a service is connected by one sign-in, which can be given up or refused, and every window shows it', async () => {
  await elsewhere.call('DELETE', '/api/integrations/mcp/linear');
  for (const window of [here, there]) {
    await window.openPlugins();
    await window.openPlugin('Linear');
  }
  await here.pluginAction('Connect').click();
  await (await browser.nextPage()).close();
  await here.pluginAction('Cancel').click();

  await here.pluginAction('Connect').click();
  await application.openLink(await leadBack(await browser.nextPage(), 'Cancel'));
  await here.pluginAction('Connect').click();
  await application.openLink(await leadBack(await browser.nextPage(), 'Continue as'));
  for (const window of [here, there]) {
    await expect.poll(() => window.connection()).toBe('Connected — 5 tools');
    await window.closePlugin();
    await window.plugin('Linear').getByRole('img', { name: 'Connected' }).waitFor();
  }
});

test('a service that wants the person back says so, and has them back after one sign-in', async () => {
  await application.expireSignIn('linear');
  await here.openPlugin('Linear');
  await here.pluginAction('Test connection').click();
  await here.pluginAction('Reconnect').waitFor();
  expect(await here.connection()).toBe('Linear wants you to sign in again.');
  await here.pluginAction('Reconnect').click();
  await application.openLink(await leadBack(await browser.nextPage(), 'Continue as'));
  await expect.poll(() => here.connection()).toBe('Connected — 5 tools');
  await here.closePlugin();
});

test('the key to a server reaches nobody but that server', async () => {
  const { url } = await openMcpServer(['read_tides', 'read_wind'], ({ authorization }) =>
    authorization === 'Bearer sk-spring-tide' ? null : `This is no key: ${authorization}`,
  );
  const answers: Promise<string>[] = [];
  here.page.on('response', (response) => answers.push(response.text().catch(() => '')));

  await application.fault({ match: 'static-mcp', status: 502 });
  await here.addServer('Tide tables', url, 'sk-neap-tide');
  await here.page.getByText("The gateway can't be reached.").waitFor();
  await here.page.keyboard.press('Control+Enter');
  await here.errors().getByText('This is no key').waitFor();
  await here.plugin('Tide tables').getByText('This is no key').waitFor();

  await here.addServer('Tide tables', url, 'sk-spring-tide');
  await here.plugin('Tide tables').getByText('2 tools').waitFor();
  await here.reportIssue('Is my key in here?');
  expect((await Promise.all(answers)).join()).toContain('read_wind');
  const key = /sk-(spring|neap)-tide/;
  expect((await Promise.all(answers)).join()).not.toMatch(key);
  expect(application.log()).not.toMatch(key);
  expect(filesWith(key, folder)).toEqual([]);
  const [report = ''] = readdirSync(`${gatewayData}.files`).filter((name) => name.endsWith('.zip'));
  const logs = Object.values(unzipSync(readFileSync(join(`${gatewayData}.files`, report)))).map((log) =>
    strFromU8(log),
  );
  expect(logs.join()).toContain('/api/integrations/static-mcp');
  expect(logs.join()).not.toMatch(key);
});

test('instructions that are written at two windows in turn all reach the gateway', async () => {
  for (const window of [here, there]) await window.openSettings('Instructions');
  const write = async (window: Person, line: string) => {
    await window.comeBack();
    await window.instructions().press('Control+End');
    await window.page.keyboard.type(`\n${line}`);
  };
  const stored = async (): Promise<string> => (await elsewhere.call('GET', '/api/settings')).body.global_instructions;
  await write(here, 'Answer in metric units.');
  await expect.poll(stored).toContain('\nAnswer in metric units.');
  await write(there, 'Never deploy on Fridays.');
  await expect.poll(stored).toContain('\nNever deploy on Fridays.');
  expect(await stored()).toContain('\nAnswer in metric units.');
});

test('the oldest of thousands of archived threads comes back, with all of its work', async () => {
  await application.fillArchive(60); // the window also hears of the subagents among these threads
  await here.restoreThread('Old thread 2999');
  await here.leaveSettings();
  await here.threads().getByText('Old thread 2999', { exact: true }).waitFor();
  const { tasks } = (await elsewhere.call('GET', '/api/tasks?limit=100')).body;
  const titles = tasks.map(({ title }: { title: string }) => title);
  expect(titles).toEqual(expect.arrayContaining(['Old thread 2999', 'Old thread 3000']));
});

const PAGES = ['Preferences', 'Feature Flags', 'Models'];

test('every setting is after a restart as it was left, and none as the gateway refused it', async () => {
  const read = async () => {
    const pages = [];
    for (const page of PAGES) pages.push(await here.choices(page));
    return pages;
  };
  const flipAll = async () => {
    for (const page of PAGES) await here.flipSwitches(page);
  };
  const restart = async () => {
    await here.leaveSettings(); // else the application would start in the settings
    await application.close();
    await start();
  };
  const flipped = (choice: string) => ({ true: 'false', false: 'true' })[choice] ?? choice;
  const before = await read();
  await flipAll();
  await here.chooseSetting('Default model', 'Tamsel Swift');
  await here.openSettings('Preferences');
  await here.chooseSetting('Theme', 'Dark');
  const left = before.map((page) =>
    Object.fromEntries(Object.entries(page).map(([name, choice]) => [name, flipped(choice)])),
  );
  Object.assign(left[0] ?? {}, { Theme: 'Dark' });
  Object.assign(left[2] ?? {}, { 'Default model': 'Tamsel Swift' });
  expect(await read()).toEqual(left);
  await restart();
  expect(await read()).toEqual(left);

  await application.fault({ match: '^PATCH ', status: 403, code: 'REFUSED', times: 1000 });
  await flipAll();
  await expect.poll(async () => (await read()).slice(1)).toEqual(left.slice(1));
  const [preferences] = await read();
  expect(preferences).toMatchObject({
    'Share usage data': left[0]?.['Share usage data'],
    'Chat notifications': 'false',
  });
  await restart();
  expect(await read()).toEqual([preferences, ...left.slice(1)]);
});

test('the chart of usage has each hour and day as the gateway has it, when clocks change and when answers are late', async () => {
  let now = Date.parse('2026-03-08T23:30:00-04:00');
  const gateway = await startGateway({
    port: 0,
    data: 'memory',
    samples: true,
    clock: { now: () => now, after: systemClock.after },
  });
  const application = await launch({ gateway: gateway.url, env: { TZ: 'America/New_York' } });
  onTestFinished(async () => {
    await application.close();
    await gateway.close();
  });
  const person = new Person(application);
  const elsewhere = await TestClient.signIn(gateway.url);
  const stored = async (granularity: string, timezone: string, start: string, end: string) => {
    const query = new URLSearchParams({ granularity, timezone, start, end, tier: 'standard' });
    const { body } = await elsewhere.call('GET', `/api/usage/graph?${query}`);
    return body.points.map(({ usage_pct }: { usage_pct: number }) => usage_pct.toFixed(1));
  };
  await person.threads().waitFor();
  await person.page.clock.setFixedTime(now);
  await application.useUp(['standard']);
  await person.openSettings('Plan & Usage');
  await person.chooseSetting('Interval', 'Hourly');
  const shortDay = await stored('hour', 'America/New_York', '2026-03-08T00:00-05:00', '2026-03-09T00:00-04:00');
  expect(shortDay).toEqual([...Array(22).fill('0.0'), '100.0']);
  await expect.poll(() => person.usage()).toEqual(shortDay);

  for (const delayMs of [2500, 2000, 1500, 1000, 500]) await application.fault({ match: 'usage/graph', delayMs });
  for (let step = 0; step < 5; step++) await person.goBackInUsage();
  const before = await stored('hour', 'America/New_York', '2026-03-03T00:00-05:00', '2026-03-04T00:00-05:00');
  expect(before).not.toEqual(shortDay);
  await expect.poll(() => person.usage()).toEqual(before);
  await wait(2500); // longer than the first answer would take
  expect(await person.usage()).toEqual(before);

  // In Santiago, this day begins at one o'clock.
  now = Date.parse('2026-09-06T12:00:00-03:00');
  await application.useUp(['standard']);
  await person.page.clock.setFixedTime(now);
  await person.moveTo('America/Santiago');
  for (const page of ['Instructions', 'Plan & Usage']) await person.openSettings(page); // the first reads the settings
  await person.chooseSetting('Interval', 'Daily');
  const month = await stored('day', 'America/Santiago', '2026-09-01T00:00-04:00', '2026-10-01T00:00-03:00');
  expect(month[5]).toBe('100.0');
  await expect.poll(() => person.usage()).toEqual(month);
});
