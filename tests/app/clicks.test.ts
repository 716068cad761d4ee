import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import type { Request } from 'playwright';
import { expect, onTestFinished, test } from 'vitest';
import { launch } from './launch';
import { Person } from './page';
import { SETTLING_MS } from './person/hands';

const IDS = /[\da-f]{8}-[\da-f-]{27}/g;

/** For two rounds of all that people do with buttons. On a busy machine, they take more than two minutes. */
const timeout = 600_000;

test('a double click does what a single one does, whatever comes in its place', { timeout }, async () => {
  const folder = await mkdtemp(join(tmpdir(), 'vorn-clicks-'));
  const application = await launch();
  onTestFinished(async () => {
    await application.close();
    await rm(folder, { recursive: true });
  });
  const files = ['one.txt', 'two.txt', 'three.txt'].map((name) => join(folder, name));
  for (const file of files) await writeFile(file, 'Mind the cows.');
  const person = new Person(application);
  await person.threads().waitFor();

  /** Uses the buttons of composer, attachments, queue and prompts. Returns what went to the gateway. */
  async function work(me: Person) {
    const sent: string[] = [];
    let threadId = '';
    const note = (request: Request) => {
      const [, path] = /\/api\/tasks\b(.*)/.exec(request.url()) ?? [];
      if (path === undefined || request.method() === 'GET') return;
      if (path === '') threadId = request.postDataJSON().id;
      sent.push(`${request.method()} ${path} ${request.postData()}`.replace(IDS, 'ID'));
    };
    me.page.on('request', note);

    await me.newThread();
    await me.attach(...files);
    await me.removeAttachment('one.txt');
    await me.say('sleep until I steer');
    for (const text of ['first', 'second', 'third']) await me.queueUp(text);
    await me.removeQueuedMessage('first');
    await me.editQueuedMessage('third');
    await me.editedMessage().fill('third, edited');
    await me.saveEdit();
    await me.steer();
    await me.said('third, edited').waitFor();
    await me.waitForAgent();

    await me.message().fill('A draft');
    const ask = (scenario: string) => application.runAgent(threadId, scenario);
    await ask('approval');
    await me.allow();
    await me.waitForAgent();
    await ask('approvals');
    await me.deny();
    await me.waitForAgent();
    await ask('questions');
    await me.choose('Green');
    await me.choose('German');
    await me.answer().fill('Ahoy');
    await me.sendAnswer();
    await me.waitForAgent();
    await ask('colleague');
    await me.withdraw();
    await me.waitForAgent();
    expect(await me.textIn(me.message())).toBe('A draft');

    await me.continueOn('worker');
    await me.waitForAgent();
    await me.message().fill('sleep');
    await me.send();
    await me.stop();
    me.page.off('request', note);
    return sent;
  }

  expect(await work(person.whoDoubleClicks())).toEqual(await work(person));
});

test('after a click, letters go to the message, and Enter and Space to what was clicked', { timeout }, async () => {
  const application = await launch({ messages: ['tools'] });
  onTestFinished(() => application.close());
  const person = new Person(application);
  const { keyboard } = person.page;
  const fold = person.folds().first();
  const isOpen = () => fold.getAttribute('aria-expanded');
  const pressFold = async () => {
    await fold.click();
    for (const key of ['Enter', 'Space']) {
      const before = await isOpen();
      await keyboard.press(key);
      await expect.poll(isOpen).not.toBe(before);
    }
  };
  await person.openThread('tools');
  await person.waitForAgent();

  await keyboard.type('half');
  await keyboard.press('ControlOrMeta+a');
  await keyboard.press('ControlOrMeta+x');
  await pressFold();
  await keyboard.press('ControlOrMeta+v');
  await fold.click();
  await keyboard.type(' a');
  await person.clickTranscript();
  await fold.click();
  await keyboard.type(' message');
  expect(await person.textIn(person.message())).toBe('half a message');

  await person.say('approvals');
  await person.approval().waitFor();
  await wait(SETTLING_MS);
  await pressFold();
  await wait(SETTLING_MS);
  expect(await person.approval().isVisible()).toBe(true);
  await keyboard.type('first');
  expect(await person.textIn(person.message())).toBe('first');
});
