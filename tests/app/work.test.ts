import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Locator } from 'playwright';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Application, launch, openGateway } from './launch';
import { Person } from './page';
import { openRelay, type Relay } from './relay';
import { SecondDevice } from './second-device';

const profile = mkdtempSync(join(tmpdir(), 'vorn-work-'));

let gateway: Awaited<ReturnType<typeof openGateway>>;
let network: Relay;
let application: Application;
let person: Person;
let worker: SecondDevice;

const start = async () => {
  application = await launch({ profile, gateway: `http://127.0.0.1:${network.port}` });
  person = new Person(application);
  await person.threads().waitFor();
};

beforeAll(async () => {
  gateway = await openGateway();
  network = await openRelay(Number(new URL(gateway.url).port));
  await start();
  worker = new SecondDevice(gateway.url);
  await worker.run('echo up');
});
afterAll(async () => {
  await application.close();
  network.close();
  await gateway.close();
  rmSync(profile, { recursive: true });
});

test('a command can be read to its end, whatever the window has missed meanwhile', async () => {
  await person.newThread();
  await person.say('repository worker'); // its commands don't use the network that the window needs
  await person.waitForAgent();
  const print = (part: number) => `seq -f $'\\e[32mboat %.0f\\e[0m' ${part * 4000 + 1} ${part * 4000 + 4000}`;
  const parts = [0, 1, 2, 3, 4].map(
    (part) => `${print(part)}; touch ~/has-${part}; until [ -e ~/go-${part} ]; do sleep 0.1; done`,
  );
  await person.say(`job ${parts.join('; ')}; exit 2`);
  const goOn = (part: number) => worker.run(`touch ~/go-${part}; until [ -e ~/has-${part + 1} ]; do sleep 0.1; done`);

  await person.showWork('jobs');
  await person.openWork(/^seq/);
  await person.terminal().getByText('boat 4000').waitFor();
  await person.closeSidePanel();
  await goOn(0);
  await person.showSidePanel();
  await person.terminal().getByText('boat 8000').waitFor();
  await application.skipOutput(10_000);
  await goOn(1);
  await person.terminal().getByText('boat 12000').waitFor();
  network.refuse();
  network.cut();
  await person.lostConnection().first().waitFor();
  await goOn(2);
  network.heal();
  await person.terminal().getByText('boat 16000').waitFor();
  await goOn(3);
  await worker.run('touch ~/go-4');
  await person.sidePanel().getByText('Exit code: 2').waitFor();
  await person.terminal().getByText('boat 20000').waitFor();

  const lines = (await person.copyTerminal()).trim().split('\n');
  expect(lines.length).toBeGreaterThanOrEqual(5000);
  expect(lines).toEqual(lines.map((_, index) => `boat ${20_000 - lines.length + index + 1}`));

  const colour = () =>
    person
      .terminal()
      .getByText('boat 20000')
      .evaluate((text) => getComputedStyle(text).color);
  const light = await colour();
  await person.page.emulateMedia({ colorScheme: 'dark' });
  await expect.poll(colour).not.toBe(light);
  await person.page.emulateMedia({ colorScheme: 'light' });
});

test('what is stopped in one window has ended in the other, unless the gateway refuses', async () => {
  await person.newThread();
  await person.say('jobs 1'); // starts a job that runs until it is stopped
  await person.waitForAgent();
  await person.say('work 200');
  await person.showWork('jobs');
  const colleague = await person.openWindow();
  await colleague.openThread('jobs 1');
  const tasks: [list: 'jobs' | 'automations', name: string | RegExp, ended: string | RegExp][] = [
    ['jobs', 'Ask each boat for its papers', 'Stopped by user'],
    ['jobs', /pier 1[.]/, 'All quiet at pier 1.'],
    ['automations', 'Read the tide table', 'This automation is no longer running'],
    ['automations', 'Count the boats', 'This timer was cancelled'],
  ];
  /** A list that changes just then ignores a click, and takes the next one. */
  const stop = async (name: string | RegExp, sign: Locator, state?: 'detached') => {
    await person.stopWork(name);
    await sign.waitFor({ state, timeout: 10_000 }).catch(() => person.stopWork(name));
    await sign.waitFor({ state });
  };
  await application.fault({ match: '/api/jobs/.*/cancel$', status: 403, code: 'REFUSED', times: 2 });
  await stop(/pier 1[.]/, person.errors().getByText('This request was set to fail.'));
  await application.clearFaults();
  await person.dismissError(); // the message covers the button that stops the job
  await person.work(/pier 1[.]/).waitFor();

  for (const [list, name, ended] of tasks) {
    await person.showWork(list);
    await colleague.showWork(list);
    await colleague.openWork(name);
    const control = colleague.work(/^(Stop|Cancel)/);
    // A list that changes just then ignores a click, and takes the next one.
    await expect
      .poll(() => control.count(), { timeout: 3000 })
      .toBe(1)
      .catch(() => colleague.openWork(name));
    await control.waitFor();
    await stop(name, control, 'detached');
    await colleague.sidePanel().getByText(ended).first().waitFor();
    await person.work(name).waitFor({ state: 'detached' });
  }
  await colleague.page.close();
});

test('after a restart the panel is as it was, and an automation counts down to its next run', async () => {
  const countdown = /^0:\d\d$/;
  await person.newThread();
  await person.say('repository worker');
  await person.waitForAgent();
  await person.showSidePanel();
  await person.switchPanelTab('Overview');
  await person.showFolderAs('History');
  await expect.poll(() => person.commits()).toContain('Say whom to ask');
  await person.say('work 200');
  await person.showWork('automations');
  await person.openWork('Read the tide table');
  await person.panelTab(countdown).waitFor();
  await person.switchPanelTab('Overview');
  await person.foldWork();
  await person.switchPanelTab(countdown);
  await application.close();

  await start();
  await person.panelTab(countdown).waitFor();
  await person.sidePanel().getByText('Next run').waitFor();
  const before = await person.panelTab(countdown).innerText();
  await person.panelTab(countdown).filter({ hasNotText: before }).waitFor();
  await person.switchPanelTab('Overview');
  await expect.poll(() => person.commits()).toContain('Say whom to ask');
  await person.foldedWork().waitFor();
});

test('a thread that is opened after all connections have died without being closed shows what was said there', async () => {
  await person.newThread();
  network.lose();
  await person.openThread('A name for the cat', 'No project');
  await person.transcript().getByText('It suits her on both quiet and loud days.').waitFor();
});
