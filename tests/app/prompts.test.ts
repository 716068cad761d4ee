import { setTimeout as wait } from 'node:timers/promises';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Application, launch } from './launch';
import { leadBack, openOutsideBrowser } from './outside-browser';
import { Person } from './page';

/** Longer than a new prompt ignores keys and clicks, and longer than "Allow" waits before it is sent. */
const MOMENT_MS = 800;

let browser: Awaited<ReturnType<typeof openOutsideBrowser>>;
let application: Application;
/** Two windows of the same person. */
let here: Person;
let there: Person;
/** The answers that both windows have sent, and the ids of the prompts they are for. */
const answers: object[] = [];
const answered = new Set<string>();

beforeAll(async () => {
  browser = await openOutsideBrowser();
  application = await launch({ env: browser.env });
  here = new Person(application);
  await here.threads().waitFor();
  there = await here.openWindow();
  for (const { page } of [here, there]) {
    page.on('request', (request) => {
      if (!/\/prompts$/.test(request.url()) || request.method() !== 'POST') return;
      const { prompt_id, response, cancel } = request.postDataJSON();
      answered.add(prompt_id);
      answers.push(cancel ? { ...response, cancel } : response);
    });
  }
});
afterAll(async () => {
  await application.close();
  await browser.close();
});

/** Returns the thread's id. */
async function beginThread(message: string): Promise<string> {
  await here.newThread();
  const begun = here.page.waitForRequest((request) => request.method() === 'POST' && /\/tasks$/.test(request.url()));
  await here.say(message);
  return (await begun).postDataJSON().id;
}

/** Begins a thread with a prompt, and shows it in both windows. */
async function begin(message: string) {
  await here.newThread();
  await here.message().fill(message);
  await here.page.keyboard.press('Enter');
  await there.openThread(message);
  await Promise.all([here.prompt().waitFor(), there.prompt().waitFor()]);
  await wait(MOMENT_MS);
  answers.length = 0;
  answered.clear();
}

test('a command runs once somebody means it to', async () => {
  await begin('approval of keys for something else');
  const { keyboard } = here.page;
  await here.beginReport('Nothing is wrong');
  await keyboard.press('Control+Enter');
  await here.page.getByText('Bug report sent').waitFor();
  await here.openProjectMenu();
  await keyboard.press('Escape');
  await keyboard.press('Control+1');
  await here.openThread('approval of keys for something else');
  await here.expandSidePanel();
  await keyboard.press('Enter');
  await keyboard.press('1');
  await wait(MOMENT_MS);
  expect(answers).toEqual([]);

  await keyboard.press('Control+Alt+b');
  await wait(MOMENT_MS);
  await keyboard.press('Enter');
  await keyboard.press('Enter');
  await here.message().waitFor();
  expect(answers).toEqual([{ action: 'allow' }]);
});

test('an answer is for the prompt that was on the screen, and for none after it', async () => {
  await begin('again in both windows');
  const denied = there.page.waitForRequest(/\/prompts$/);
  await here.page.route(/\/prompts$/, (route) => denied.then(() => route.continue()), { times: 1 });
  await Promise.all([here.page.keyboard.press('Enter'), there.page.keyboard.press('Escape')]);
  await here.prompt().getByText('date').waitFor();
  await wait(MOMENT_MS);
  // "Allow" may still go out before this window hears of the other's answer, but it names its own prompt.
  expect(answers).toContainEqual({ action: 'deny', cancel: true });
  expect(answered.size).toBe(1);

  await begin('again with two clicks');
  await here.page.getByRole('button', { name: 'Allow' }).dblclick();
  await here.prompt().getByText('date').waitFor();
  await wait(MOMENT_MS);
  expect(answers).toEqual([{ action: 'allow' }]);
  await here.page.keyboard.press('Escape');
});

test('a refused answer, and a prompt that cannot be cancelled, are back as they were', async () => {
  await begin('reply');
  await here.answer().fill('Ahoy');
  await application.fault({ match: '/prompts$', status: 500, times: 9 });
  await here.sendAnswer();
  await here.errors().getByText('Failed to submit response').waitFor();
  expect(await here.textIn(here.answer())).toBe('Ahoy');
  await application.clearFaults();
  await here.dismissError();

  await application.fault({ match: '/cancel$', status: 500, times: 9 });
  await here.page.keyboard.press('Escape');
  await here.errors().getByText('Failed to cancel thread').waitFor();
  expect(await here.textIn(here.answer())).toBe('Ahoy');
  await application.clearFaults();
  await here.dismissError();

  await there.answer().fill('Good morning');
  await there.sendAnswer();
  await here.message().waitFor();
  expect(await here.textIn(here.message())).toBe('Ahoy');
  await here.transcript().getByText('I greet with “Good morning”.').waitFor();
});

test('one sign-in lets every thread go on that waits for the service, once', async () => {
  await begin('connect slack');
  await begin('connect slack as well');
  await application.openLink('vorn-dev://oauth/complete?status=ok&connector=slack');
  await wait(MOMENT_MS);
  expect(answers).toEqual([]);

  await here.connectService();
  await application.openLink(await leadBack(await browser.nextPage(), 'Continue as'));
  for (const thread of ['connect slack', 'connect slack as well']) {
    await here.openThread(thread);
    await here.transcript().getByText('Thank you, now I can use it.').waitFor();
  }
  expect(new Set(answers.map((answer) => JSON.stringify(answer)))).toEqual(new Set(['{"status":"connected"}']));
});

test('somebody who types without looking up answers nothing, and every letter is in their draft', async () => {
  const id = await beginThread('look');
  await here.waitForAgent();
  await there.openThread('look');
  answers.length = 0;
  const { keyboard } = here.page;
  const type = async (text: string) => {
    for (const key of text) await keyboard.press(key === '\n' ? 'Enter' : key, { delay: 20 });
    await wait(MOMENT_MS);
  };
  let text = '';
  for (const scenario of ['approval', 'question', 'reply', 'connect']) {
    const words = [`While ${scenario} comes, `, 'I write\n', '2 lines', ' and more\n'];
    text += words.join('').replaceAll('\n', ''); // nothing can be sent yet, so that Enter does nothing
    await type(String(words.shift()));
    await application.runAgent(id, scenario);
    await here.prompt().waitFor();
    for (const some of words) await type(some);
    expect(await here.textIn(here.message())).toBe(text);
    expect(await here.message().isVisible()).toBe(true);
    expect(answers).toEqual([]);
    await there.page.keyboard.press('Escape');
    await here.prompt().waitFor({ state: 'detached' });
    answers.length = 0;
  }
  expect(await here.textIn(here.message())).toBe(text);
  expect(await here.said('I write').count()).toBe(0);
});

test('a prompt takes the place of the composer, and the text above stays where it is', async () => {
  const id = await beginThread('markdown');
  await here.waitForAgent();
  await here.scroll(-600);
  await expect.poll(() => here.distanceFromEnd()).toBeGreaterThanOrEqual(600);
  const text = here.transcript().getByText('If one of them fails on your machine');
  const before = await text.boundingBox();
  await application.runAgent(id, 'approvals');
  await here.approval().waitFor();
  await wait(MOMENT_MS);
  const after = await text.boundingBox();
  expect(Math.abs(Number(after?.y) - Number(before?.y))).toBeLessThanOrEqual(1);
});
