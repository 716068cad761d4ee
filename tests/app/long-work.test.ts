import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Application, launch } from './launch';
import { Person } from './page';

let application: Application;
let person: Person;

beforeAll(async () => {
  application = await launch();
  person = new Person(application);
  await person.threads().waitFor();
});
afterAll(() => application.close());

/** For all that people open here one after the other. On a busy machine, it takes more than two minutes. */
const timeout = 600_000;

test('a message arrives while two windows follow ten commands each', { timeout }, async () => {
  await person.newThread();
  await person.say('jobs');
  await person.waitForAgent();
  const colleague = await person.openWindow();
  await colleague.openThread('jobs');
  for (const one of [person, colleague]) {
    for (let pier = 1; pier <= 10; pier++) {
      await one.showWork('jobs');
      await one.openWork(new RegExp(`pier ${pier}[.]`));
      await one.terminal().getByText(`All quiet at pier ${pier}.`, { exact: true }).first().waitFor();
    }
  }
  await person.say('look');
  await colleague.said('look').waitFor();
  await colleague.page.close();
});

test('a subagent of a thousand steps shows its end, leads to its beginning, and leaves its reader in peace', async () => {
  await person.newThread();
  await person.say('wanderer');
  await person.showWork('jobs');
  await person.openWork('Look at the folder');
  const reader = person.besideSubagent();
  await reader.transcript().getByText('Step 1001:').waitFor();
  await expect.poll(() => reader.distanceFromEnd()).toBeLessThan(2);

  await reader.scroll(-1500);
  const news = async () => {
    const last = () => reader.transcript().locator('[data-row]').last().textContent();
    const before = await last();
    await expect.poll(last).not.toBe(before);
  };
  expect(await reader.movementDuring(news)).toBeLessThan(2);
  const [first] = await reader.readAll();
  expect(first).toMatch(/^Step 1:/);
});
