import { randomUUID } from 'node:crypto';
import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { TestClient } from '@vorn/gateway/test-client';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Application, launch } from './launch';
import { Person } from './page';

let folder: string;
let application: Application;
let person: Person;
/** The same person on another device, who sees what the gateway has. */
let elsewhere: TestClient;
/** Another user of the gateway. */
let noor: TestClient;

beforeAll(async () => {
  application = await launch();
  folder = await mkdtemp(join(tmpdir(), 'vorn-home-'));
  person = new Person(application);
  [elsewhere, noor] = await Promise.all([
    TestClient.signIn(application.gateway),
    TestClient.signIn(application.gateway, 1),
  ]);
  await person.threads().waitFor();
});
afterAll(async () => {
  await application.close();
  await rm(folder, { recursive: true });
});

interface Project {
  id: string;
  name: string;
  description: string | null;
}

const projects = async (): Promise<Project[]> => (await elsewhere.call('GET', '/api/projects')).body.projects;
const projectNamed = async (name: string) => (await projects()).find((project) => project.name === name) as Project;
const descriptionOf = async (name: string) => (await projectNamed(name)).description;

test('a briefing that comes to nothing leaves the one before, which can be worked with all the while', async () => {
  await person.goHome();
  const note = person.page.getByText('The trail map opens in under a second now');
  await note.waitFor();
  await application.failBriefing();
  await person.askForBriefing();
  await person.addTask('Buy bread');
  await person.completeTask('Choose a day to paint the kitchen');
  await person.briefingAtRest().waitFor();
  expect(await note.isVisible()).toBe(true);
  const titles = await person.tasks().allInnerTexts();
  expect(titles.join()).toContain('Buy bread');
  expect(titles.join()).not.toContain('Choose a day');
});

test('with a slow gateway, a task that is written, described and started at once reaches the agent whole', async () => {
  const notes = join(folder, 'notes.txt');
  await writeFile(notes, 'Mind the cows.');
  await person.goHome();
  await person.message().fill('About the cows');
  await person.attach(notes);

  await application.fault({ match: '/api/(dashboard|tasks)', delayMs: 2000, times: 1000 });
  await person.addTask('Paint the bench');
  await person.openTask('Paint the bench');
  await person.taskNote().pressSequentially('Green, as the door is', { delay: 100 });
  await person.startTask();
  await person.transcript().getByText('I have read your task “Paint the bench”').waitFor();
  await person.said('Green, as the door is').waitFor();
  await application.clearFaults();

  await person.goHome();
  expect(await person.textIn(person.message())).toBe('About the cows');
  expect(await person.attachments().count()).toBe(1);
});

test('half an answer waits for its writer, and the agent that gets the question answers for every window', async () => {
  const id = randomUUID();
  await noor.call('POST', '/api/tasks', { id, project_id: null, prompt: 'colleague' });
  const colleague = await person.openWindow();
  const greeting = 'How should it greet people?';
  for (const one of [person, colleague]) {
    await one.openInbox();
    await one.question(greeting).waitFor();
  }
  await person.openQuestion(greeting);
  await person.answer().fill('With a song, or');
  await person.goHome();
  await person.openInbox();
  await person.openQuestion(greeting);
  expect(await person.textIn(person.answer())).toBe('With a song, or');

  await person.handOver();
  await person.transcript().getByText('I answer for you').waitFor();
  await person.openInbox();
  for (const one of [person, colleague]) await one.question(greeting).waitFor({ state: 'detached' });
  const feed = noor.connect(`/ws/tasks/${id}`);
  await feed.until(({ type }) => type === 'connected');
  await expect
    .poll(async () => JSON.stringify((await noor.call('GET', `/api/tasks/${id}/events`)).body))
    .toContain('Robin Maas says: Whatever you think is best.');
  feed.close();
  await colleague.page.close();
});

const description = `First comes the map.

| trail | open |
| --- | --- |
| Ridge <id> | *.ts |

- [ ] Ask the huts
  - [x] The upper one
  - [ ] **The lower one**, see [their page](https://example.com/huts)
- [x] Print it

![A hut](https://example.com/hut.png)

#### How to run it
Call \`npm start <project-id>\` for <id>,
and leave *.ts alone.
`;

test('a letter more in a description changes this letter alone, time and again', async () => {
  const { id } = await projectNamed('Trail map');
  await elsewhere.call('PATCH', `/api/projects/${id}`, { description });
  let first = 'First comes the map.';
  for (const letter of ['x', 'y', 'z']) {
    await person.openProjectPage('Trail map');
    await person.description().getByText(first, { exact: true }).click();
    await person.page.keyboard.press('End');
    await person.page.keyboard.type(letter);
    first += letter;
    await expect.poll(() => descriptionOf('Trail map')).toBe(description.replace('First comes the map.', first));
    await person.goHome();
  }
});

test('what is typed into a description stays with its project, also when the gateway refuses it at first', async () => {
  const [map, orders] = [await descriptionOf('New flat'), await descriptionOf('Bakery orders')];
  await person.openProjectPage('New flat');
  await person.openProjectPage('Bakery orders');
  await application.fault({ match: '^PATCH /api/projects/', status: 403, code: 'REFUSED' });
  await person.description().click();
  await person.page.keyboard.press('Control+End');
  await person.page.keyboard.type(' And cakes.');
  await person.goBack();
  await person.goBack();
  await person.description().getByText(String(map)).waitFor();
  await person.errors().waitFor();
  await person.dismissError();
  expect(await descriptionOf('Bakery orders')).toBe(orders);

  await person.goForward();
  await person.goForward();
  await person.description().getByText(`${orders} And cakes.`).waitFor();
  await expect.poll(() => descriptionOf('Bakery orders')).toBe(`${orders} And cakes.`);
  expect(await descriptionOf('New flat')).toBe(map);
});

test('before threads are deleted, it is said which go: their whole workspaces, without what is archived by then', async () => {
  const { id: project_id } = await projectNamed('New flat');
  const begin = async (prompt: string, workspace_id?: string) => {
    const id = randomUUID();
    await elsewhere.call('POST', '/api/tasks', { id, project_id, prompt, title: prompt, workspace_id });
    return id;
  };
  const first = await begin('compact lamps');
  await begin('compact shelves', first);
  await begin('compact chairs', first);
  await begin('compact curtains');
  const colleague = await person.openWindow();
  await person.openProjectPage('New flat');
  await person.tick('compact lamps');
  await person.tick('compact curtains');
  await colleague.openThread('compact curtains', 'New flat');
  await colleague.archiveThread('compact curtains');
  await person.listedThread('compact curtains').waitFor({ state: 'detached' });
  await colleague.page.close(); // not before, or a busy page closes with its request

  await person.deleteTicked();
  const question = await person.deleteQuestion().innerText();
  for (const told of ['Delete 3 threads?', 'compact shelves', 'compact chairs']) expect(question).toContain(told);
  expect(question).not.toContain('curtains');
  await person.confirmDelete();
  for (const title of ['compact lamps', 'compact shelves', 'compact chairs']) {
    await person.listedThread(title).waitFor({ state: 'detached' });
  }
  const { tasks } = (await elsewhere.call('GET', '/api/tasks?archived=true')).body;
  expect(tasks.map(({ title }: { title: string }) => title)).toContain('compact curtains');
});
