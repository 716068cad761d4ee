import { once } from 'node:events';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { startGateway } from '@vorn/gateway/server';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { openLiveClient } from '../gateway/live-client';
import { type Application, descendantsOf, launch } from './launch';

const profile = mkdtempSync(join(tmpdir(), 'vorn-return-'));

let gateway: Awaited<ReturnType<typeof startGateway>>;
let application: Application;

const start = async () => {
  application = await launch({ profile, args: ['--gateway-port', String(gateway.port)] });
  await find.project().waitFor();
};
const find = {
  button: (name: string) => application.page.getByRole('button', { name, exact: true }),
  project: () => application.page.getByRole('combobox', { name: 'Project' }),
  thread: (title: string) => application.page.getByRole('list', { name: 'Threads' }).getByText(title, { exact: true }),
  tab: (title: string) => application.page.getByRole('tab', { name: title, exact: true }),
};
const openThread = async (title: string) => {
  await find.thread(title).click();
  await find.tab(title).and(application.page.locator('[aria-selected=true]')).waitFor();
};
/** All on the tab bar, the selected one in brackets. */
const tabs = () =>
  application.page
    .getByRole('tab')
    .evaluateAll((all) =>
      all.map((tab) => (tab.ariaSelected === 'true' ? `[${tab.textContent}]` : String(tab.textContent))),
    );
const projectName = () => find.project().locator('option:checked').innerText();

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
  await openThread('Which trails may close in autumn?');
  await openThread('Why is the map slow on phones?');
  await openThread('Print the price list');
  await openThread('Weekly figures');
  await openThread('Measure the kitchen plan');
  await application.close();

  const { state } = await openLiveClient(gateway.url);
  await vi.waitUntil(() => state().threadsSynced && state().projectsSynced);
  const idOf = (title: string) => state().threads.find((thread) => thread.title === title)?.id as string;
  const projectId = (name: string) => state().projects.find((project) => project.name === name)?.id as string;
  await state().archiveThread(idOf('Why is the map slow on phones?'));
  await state().changeThreadProject(idOf('Weekly figures'), projectId('Trail map'));
  await state().deleteProject(projectId('New flat'));

  await start();
  expect(await projectName()).toBe('No project');
  await application.page.getByText('Write a message to start a thread.').waitFor();
  expect(await tabs()).toEqual(['Draft', 'Measure the kitchen plan']);
  await find.project().selectOption('Bakery orders');
  expect(await tabs()).toEqual(['[Print the price list]']);
  await find.project().selectOption('Trail map');
  expect(await tabs()).toEqual(['[Which trails may close in autumn?]', 'Weekly figures']);
});

test('Back and Forward leave out a tab that was closed', async () => {
  await openThread('Weekly figures');
  await openThread('Start page in under two seconds');
  await openThread('Weekly figures');
  await find.button('Close tab').click();
  expect(await tabs()).toEqual(['Which trails may close in autumn?', '[Start page in under two seconds]']);
  await find.button('Go back').click();
  expect(await tabs()).toEqual(['[Which trails may close in autumn?]', 'Start page in under two seconds']);
  await find.button('Go forward').click();
  expect(await tabs()).toEqual(['Which trails may close in autumn?', '[Start page in under two seconds]']);
});

test('a killed application comes back where it was', async () => {
  await openThread('Print the price list');
  const before = await tabs();
  await application.page.waitForTimeout(3000); // for so long the browser may keep to itself what it is to store
  const { process: started } = application;
  const ended = once(started, 'exit');
  for (const { id } of [...descendantsOf(started.pid as number), { id: started.pid as number }]) {
    process.kill(id, 'SIGKILL');
  }
  await ended;

  await start();
  expect(await projectName()).toBe('Bakery orders');
  expect(await tabs()).toEqual(before);
  await find.project().selectOption('Trail map');
  expect(await tabs()).toEqual(['Which trails may close in autumn?', '[Start page in under two seconds]']);
});
