import { once } from 'node:events';
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { startGateway } from '@vorn/gateway/start-gateway';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { openLiveClient } from '../gateway/live-client';
import { type Application, descendantsOf, filesWith, launch } from './launch';
import { Person } from './page';

const profile = mkdtempSync(join(tmpdir(), 'vorn-return-'));

let gateway: Awaited<ReturnType<typeof startGateway>>;
let application: Application;
let person: Person;

const start = async () => {
  application = await launch({ profile, gateway: gateway.url });
  person = new Person(application);
  await person.threads().waitFor();
};

beforeAll(async () => {
  gateway = await startGateway({ port: 0, data: 'memory', samples: true });
  await start();
});
afterAll(async () => {
  await application.close();
  await gateway.close();
  rmSync(profile, { recursive: true });
});

test('what changed elsewhere while the application was closed is true of its tabs when it starts', async () => {
  await person.openThread('Which trails may close in autumn?', 'Trail map');
  await person.openThread('Why is the map slow on phones?');
  await person.openThread('Print the price list', 'Bakery orders');
  await person.openThread('Weekly figures');
  await person.openThread('Measure the kitchen plan', 'New flat');
  await application.close();

  const { state } = await openLiveClient(gateway.url);
  await vi.waitUntil(() => state().threadsSynced && state().projectsSynced);
  const idOf = (title: string) => state().threads.find((thread) => thread.title === title)?.id as string;
  const projectId = (name: string) => state().projects.find((project) => project.name === name)?.id as string;
  await state().archiveThread(idOf('Why is the map slow on phones?'));
  await state().changeThreadProject(idOf('Weekly figures'), projectId('Trail map'));
  await state().deleteProject(projectId('New flat'));

  await start();
  expect(await person.project()).toBe('No project');
  await person.message().waitFor();
  await person.openThread('Measure the kitchen plan');
  expect(await person.tabs()).toEqual(['New thread', '[Measure the kitchen plan]']);
  await person.openProject('Bakery orders');
  expect(await person.tabs()).toEqual(['[Print the price list]']);
  await person.openProject('Trail map');
  expect(await person.tabs()).toEqual(['[Which trails may close in autumn?]', 'Weekly figures']);
});

test('Back and Forward leave out a tab that was closed', async () => {
  await person.openThread('Weekly figures');
  await person.openThread('Start page in under two seconds');
  await person.openThread('Weekly figures');
  await person.closeTab();
  await expect
    .poll(() => person.tabs())
    .toEqual(['Which trails may close in autumn?', '[Start page in under two seconds]']);
  await person.goBack();
  await expect
    .poll(() => person.tabs())
    .toEqual(['[Which trails may close in autumn?]', 'Start page in under two seconds']);
  await person.goForward();
  await expect
    .poll(() => person.tabs())
    .toEqual(['Which trails may close in autumn?', '[Start page in under two seconds]']);
});

test('after a start without the gateway, the window comes back by itself, and no browser is needed', async () => {
  const before = await person.tabs();
  await application.close();
  const faults = [{ match: '.', closeCode: 1006, times: 10_000 }];
  // With "--browser", the application doesn't sign in by itself.
  application = await launch({ profile, gateway: gateway.url, faults, args: ['--browser'] });
  person = new Person(application);
  await person.signedOut().waitFor();
  await application.clearFaults();
  await person.threads().waitFor();
  expect(await person.tabs()).toEqual(before);
});

test('what was typed in the last moment is saved when the system ends the application', async () => {
  const file = join(profile, 'notes.txt');
  writeFileSync(file, 'as it was');
  await person.setAutoSave(true);
  const there = await person.openWindow();
  await there.openThread('A name for the cat', 'No project');
  await there.showSidePanel();
  await there.goTo(file);
  await person.openProjectPage('Trail map');
  await person.description().click();
  await there.fileText().press('Control+End');
  await there.page.keyboard.type(', and more');
  await person.page.keyboard.type('All trails');
  await application.close();
  expect(readFileSync(file, 'utf8')).toBe('as it was, and more');

  await start();
  await person.openProjectPage('Trail map');
  await person.description().getByText('All trails').waitFor();
});

/** Ends the application as people do when it hangs. */
async function kill() {
  const { process: started } = application;
  const ended = once(started, 'exit');
  for (const { id } of [...descendantsOf(started.pid as number), { id: started.pid as number }]) {
    process.kill(id, 'SIGKILL');
  }
  await ended;
}

test('a killed application comes back where it was', async () => {
  await person.openThread('Print the price list', 'Bakery orders');
  const before = await person.tabs();
  // The browser stores values in their order, but not at once.
  await application.page.evaluate(() => localStorage.setItem('stored after', 'the tabs'));
  await vi.waitFor(() => expect(filesWith(/stored after/, profile)).not.toEqual([]), { interval: 200 });
  await kill();

  await start();
  expect(await person.project()).toBe('Bakery orders');
  expect(await person.tabs()).toEqual(before);
  await person.openProject('Trail map');
  await expect
    .poll(() => person.tabs())
    .toEqual(['Which trails may close in autumn?', '[Start page in under two seconds]']);
});

test('after two starts that froze, the next one begins at Home, with the same tabs', async () => {
  await person.openThread('Print the price list', 'Bakery orders');
  await application.page.reload();
  for (const frozen of ['first freeze', 'second freeze']) {
    await person.message().waitFor();
    await application.page.evaluate((name) => {
      setInterval(() => {
        if (!Object.keys(localStorage).some((key) => key.startsWith('vorn:opening'))) return;
        localStorage.setItem('frozen', name);
        for (;;); // as a text that can't be drawn may do
      });
    }, frozen);
    await vi.waitFor(() => expect(filesWith(new RegExp(frozen), profile)).not.toEqual([]), { interval: 200 });
    await kill();
    await start();
  }
  await person.briefingAtRest().waitFor();
  await person.openThread('Print the price list');
  expect(await person.tabs()).toEqual(['[Print the price list]', 'New thread']);

  // Who quits soon after a start loses nothing.
  await application.page.reload();
  await person.message().waitFor();
  await application.close();
  await start();
  await person.message().waitFor();
  await expect.poll(() => person.tabs()).toEqual(['[Print the price list]', 'New thread']);
});
