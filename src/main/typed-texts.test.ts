import { createDrivenClock } from '@vorn/gateway-api/driven-clock';
import { expect, test } from 'vitest';
import { Bridge } from './bridge';
import { FakeShell, type FakeWindow } from './fake-shell';
import { TypedTexts } from './typed-texts';

/** The disk outlives the applications. */
function openMachine() {
  let disk: readonly string[] = [];
  const openSecrets = async () => ({
    readTyped: () => disk,
    writeTyped(texts: readonly string[]) {
      disk = texts;
    },
  });
  async function start() {
    const shell = new FakeShell();
    const clock = createDrivenClock();
    const typed = new TypedTexts({ bridge: new Bridge(shell), clock, openSecrets });
    const open = () => shell.createWindow({ path: '/' });
    const tell = (page: FakeWindow, text: string) => shell.call(page, 'keepTyped', text);
    const take = (page: FakeWindow) => shell.call(page, 'takeTyped');
    return { clock, typed, open, tell, take };
  }
  return { start, disk: () => disk };
}

test('a page gets once what crashed ones have left, and not what the user has given up or still writes', async () => {
  const { start } = openMachine();
  const { typed, open, tell, take } = await start();
  const [crashed, closed, other] = [await open(), await open(), await open()];
  await tell(crashed, 'Dear');
  await tell(crashed, 'Dear Bea');
  await tell(closed, 'Never mind');
  await tell(other, 'Still writing');
  crashed.happen('gone', 'crashed', 1);
  typed.forget(closed);
  await tell(closed, 'Never mind.'); // a page may tell of more until it is gone
  await closed.close();
  expect(await take(crashed)).toEqual(['Dear Bea']);
  expect(await take(other)).toEqual([]);
});

test('the next start finds what was typed when the application was killed, or ended with its pages', async () => {
  const { start, disk } = openMachine();
  const killed = await start();
  const first = await killed.open();
  await killed.take(first);
  await killed.tell(first, 'Dear Bea');
  await killed.clock.advanceAsync(500);

  const ended = await start();
  const page = await ended.open();
  expect(await ended.take(page)).toEqual(['Dear Bea']);
  await ended.tell(page, 'Dear Bea and Cem');
  await page.close();
  ended.typed.write();

  const next = await start();
  const last = await next.open();
  expect(await next.take(last)).toEqual(['Dear Bea and Cem']);
  await next.tell(last, '');
  next.typed.write();
  expect(disk()).toEqual([]);
});
