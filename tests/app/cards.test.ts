/*
 * Follows cards from the conversation into the side panel, in one application that both tests
 * share. The first test measures whether a card keeps its place while its answer is still
 * arriving, then checks the finished list. The second opens one pull request by two ways and then
 * makes refreshing it fail.
 */
import { setTimeout as wait } from 'node:timers/promises';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Application, launch } from './launch';
import { Person } from './page';

// Cards for the answers of connected services, in the conversation and in the side panel.

/** Longer than a card takes to open or close. */
const MOVEMENT_MS = 600;

let application: Application;
let person: Person;

beforeAll(async () => {
  // This message is given at launch, so the first test can open its thread without sending
  // anything.
  application = await launch({ messages: ['cards many plain'] });
  person = new Person(application);
});
afterAll(() => application.close());

test('lists that come one after the other fill one card, which stays in place while it is closed and opened', async () => {
  await person.openThread('cards many plain');
  await person.transcript().getByText('Those were all of them.').waitFor();
  await person.say('cards slow');
  const card = person.card(/3 queries/);
  const toggle = async () => {
    await card.click({ scroll: 'none' }); // else a repeated click would scroll the card to the view's end
    await wait(MOVEMENT_MS);
  };
  // Rows are there and a further query is still running, so the card is measured while the answer
  // grows.
  await person.transcript().getByText('Mend path 100').waitFor();
  await person.transcript().getByText('Querying GitHub…').waitFor();
  // Measured twice, because one click closes the card and the next opens it. The same pair then
  // runs with reduced motion.
  expect(await person.movementDuring(toggle, card)).toBeLessThanOrEqual(1);
  expect(await person.movementDuring(toggle, card)).toBeLessThanOrEqual(1);
  await person.page.emulateMedia({ reducedMotion: 'reduce' });
  expect(await person.movementDuring(toggle, card)).toBeLessThanOrEqual(1);
  expect(await person.movementDuring(toggle, card)).toBeLessThanOrEqual(1);

  await person.transcript().getByText('There is a lot to read.').waitFor();
  expect(await card.innerText()).toBe('24 PRs (3 queries)');
  // The wheel scrolls what is under the pointer, so the pointer has to be over the list first.
  await person.transcript().getByText('Mend path 100').hover();
  await person.page.mouse.wheel(0, 5000);
  await person.transcript().getByText('Mend path 307').click({ trial: true }); // nothing covers or cuts it
});

test('a pull request is one page, from wherever it is opened, and stays when it cannot be asked for again', async () => {
  await person.openThread('Why is the map slow on phones?', 'Trail map');
  await person.openMentioned('Draw only the trails in view');
  await person.openLinked(/trail-map#42/);
  // The second way in must lead to the tab that is already there, not add another.
  expect(await person.panelTabs()).toEqual(['Overview', 'PR #42']);

  const page = person.sidePanel();
  const told = ['2/3 checks', 'It feels like another map', 'partly in view?', 'Skip trails outside', 'approved these'];
  for (const words of told) await page.getByText(words).waitFor();
  // So many times that no repeated request can succeed and replace the notice.
  await application.fault({ match: 'references/resolve', status: 503, times: 1000 });
  await person.refresh();
  await page.getByText("Couldn't refresh — showing what we last saw.").waitFor();
  // `isVisible` doesn't wait: everything read before must still be there at the moment the notice
  // shows.
  for (const words of told) expect(await page.getByText(words).isVisible()).toBe(true);
});
