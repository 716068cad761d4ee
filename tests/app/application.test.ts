/*
 * Drives one launched application through its page, and at the end through its processes. All
 * tests share that application and one `Person`, and each starts in a new thread, so that messages
 * of an earlier test don't get in the way. The order matters at two places: the crash test puts a
 * new page into `application.page`, and the last test kills the main process, after which nothing
 * else could run.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { text } from 'node:stream/consumers';
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { type Application, descendantsOf, launch } from './launch';
import { Person } from './page';

let application: Application;
let person: Person;

beforeAll(async () => {
  application = await launch();
  person = new Person(application);
});
beforeEach(() => person.newThread());
afterAll(() => application.close());

test('opens beside an answer what it mentions', async () => {
  await person.openThread('Why is the map slow on phones?', 'Trail map');
  await person.openMentioned('draw-trails.ts');
  await person.offlineDevice().waitFor(); // the file is on the laptop
  await person.openMentioned('Draw only the trails in view');
  await person.sidePanel().getByText('Draw only the trails in view').waitFor();
  await person.closeSidePanel();
  expect(await person.sidePanel().count()).toBe(0);
});

test('gives back what could not be sent', async () => {
  // The same message is sent again below and has to get through, so this fault must be used up by
  // the first request.
  await application.fault({ match: '^POST /api/tasks$', status: 402, code: 'PAYMENT_REQUIRED' });
  await person.say('compact this');
  await person.errors().getByText('usage limit').waitFor();
  expect(await person.textIn(person.message())).toBe('compact this');
  await person.dismissError();
  await person.send();
  await person.waitForAgent();
  expect(await person.errors().count()).toBe(0);
});

test('keeps a queued message half edited while another thread is in view', async () => {
  // The agent must still be busy with this message when the next one is sent, or that one would
  // not wait in the queue to be edited.
  await person.say('sleep');
  await person.say('compact');
  await person.editQueuedMessage();
  await person.editedMessage().fill('compact, please');
  await person.openThread('Which trails may close in autumn?');
  await person.openThread('sleep');
  expect(await person.textIn(person.editedMessage())).toBe('compact, please');
  await person.saveEdit();
  await person.queue().getByText('compact, please').waitFor();
  await person.steer();
  await person.said('compact, please').waitFor();
});

test('takes up what another window was editing once that has closed, and not before', async () => {
  await person.say('sleep in two windows');
  await person.say('compact today');
  const other = await person.openWindow();
  await other.threads().waitFor();
  await other.openThread('sleep in two windows');
  await other.editQueuedMessage();
  // This window must have heard of the other's edit first: `count()` below doesn't wait, and would
  // also find no editor if the news were merely late.
  await person.queue().getByText('Editing').waitFor();
  await other.editedMessage().fill('compact tomorrow');
  expect(await person.editedMessage().count()).toBe(0);
  await other.page.close();
  await person.editedMessage().waitFor();
  // The other window never saved, so its "compact tomorrow" is gone with it and the queued text is
  // what gets edited here.
  expect(await person.textIn(person.editedMessage())).toBe('compact today');
  await person.saveEdit();
  await person.steer();
  await person.said('compact today').waitFor();
});

test('sends a report of an issue from the menu', async () => {
  expect(await person.reportIssue('The map is slow')).toMatch(/^BUG-\d+$/);
});

test('hands over to the running application when it is started once more', async () => {
  const { page, profile } = application;
  // The same profile is what makes this start meet the running application instead of becoming a
  // second one.
  const second = spawn(process.execPath, [
    join(import.meta.dirname, '../../scripts/start.mjs'),
    ...['--headless', '--profile', profile, '--gateway-port', '0', '--gateway-data', 'memory'],
  ]);
  // Both are awaited from the start, since the process may exit while its output is still being
  // read, and an `exit` event that has passed is not repeated.
  const [said, ended] = await Promise.all([text(second.stderr), once(second, 'exit')]);
  expect(ended).toEqual([0, null]);
  expect(said).toContain('Vorn runs already, but without a window.');
  expect(await page.evaluate(() => desktopBridge.getHostname())).not.toBe('');
});

test('outlives the terminal that started it', async () => {
  const { page, process: started } = application;
  // With the reading end of the pipe gone, later writes to stderr fail. The main process must
  // survive that and still answer the page.
  started.stderr?.destroy();
  for (const address of ['file:///a', 'file:///b']) {
    await page.evaluate((refused) => desktopBridge.openExternal(refused), address); // writes a warning
  }
  expect(await page.evaluate(() => desktopBridge.getHostname())).not.toBe('');
});

test('has its page back after a crash, and locks no queued message that was being edited', async () => {
  const { page, attach } = application;
  await person.say('sleep');
  await person.say('compact now');
  await person.editQueuedMessage();
  const session = await page.context().newCDPSession(page);
  // Listens before the crash is caused, so that the event can't be missed.
  const crashed = page.waitForEvent('crash');
  void session.send('Page.crash').catch(() => {}); // the crashed page doesn't answer
  await crashed;
  // An attempt may attach too early, so the whole step is repeated. The shorter limit inside keeps
  // one bad page from using up the full minute.
  await vi.waitFor(
    async () => {
      application.page = await attach();
      await person.threads().waitFor({ timeout: 10_000 });
    },
    { timeout: 60_000 },
  );
  expect(await application.page.evaluate(() => desktopBridge.getHostname())).not.toBe('');
  // Works only if the new page shows the edit again. Once it is cancelled, the message can be
  // steered like any other.
  await person.cancelEdit();
  await person.steer();
  await person.transcript().getByText('Now there is room again.').waitFor();
});

// The last test, since it ends the application.
test('leaves nothing running when its main process is killed', async () => {
  const { process: started } = application;
  const running = () => descendantsOf(started.pid as number);
  const partOf = (part: string) => running().find(({ command }) => command.includes(part));
  // Waits for the toolbox, so that the list taken next includes it.
  await vi.waitUntil(() => partOf('out/toolbox/index.js'));
  // Taken before the kill: once a parent has died, its children can no longer be found as
  // descendants.
  const before = running();

  // SIGKILL can't be handled, so the main process gets no chance to stop the others. They have to
  // end by themselves.
  process.kill(partOf('out/main/index.js')?.id as number, 'SIGKILL');
  await once(started, 'exit');
  // An id may be given to a new process, so the command must match too. The system separates the
  // arguments with NUL characters and also ends them with one, hence the replacing and trimming.
  const isThere = ({ id, command }: { id: number; command: string }) => {
    try {
      return readFileSync(`/proc/${id}/cmdline`, 'utf8').split('\0').join(' ').trim() === command.trim();
    } catch {
      return false;
    }
  };
  await vi.waitUntil(() => !before.some(isThere));
});
