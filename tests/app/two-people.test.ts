import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { startGateway } from '@vorn/gateway/start-gateway';
import { expect, onTestFinished, test } from 'vitest';
import { filesWith, launch } from './launch';
import { leadBack, openOutsideBrowser } from './outside-browser';
import { Person } from './page';

test('whoever signs out at one window has left them all, and nothing of theirs stays', async () => {
  const profile = mkdtempSync(join(tmpdir(), 'vorn-two-'));
  const [gateway, browser] = await Promise.all([
    startGateway({ port: 0, data: 'memory', samples: true }),
    openOutsideBrowser(),
  ]);
  onTestFinished(async () => {
    await application.close();
    await Promise.all([gateway.close(), browser.close()]);
    rmSync(profile, { recursive: true });
  });
  const application = await launch({ profile, gateway: gateway.url, env: browser.env, args: ['--browser'] });
  const signInAs = async (name: string, window: Person) => {
    await window.signIn();
    await application.openLink(await leadBack(await browser.nextPage(), `Continue as ${name}`));
    await window.threads().waitFor();
  };
  const first = new Person(application);
  const own = /sourdough|How bread rises|<svg|tides\.ts/;

  await signInAs('Robin Maas', first);
  await first.newThread();
  await first.say('write about sourdough');
  const second = await first.openWindow();
  await second.openThread('write about sourdough');
  await second.say('markdown');
  await second.scrollTo('The picture shows the coast');
  await second.pictures().waitFor();
  await second.openMentioned('tides.ts');
  await second.sidePanel().waitFor();
  await second.goHome();
  await second.message().fill('More about sourdough');
  expect(await second.screen()).toMatch(own);

  await Promise.all([first.signOut(), second.leaveAnyway()]);
  await second.signedOut().waitFor();
  /** The tokens that the second window sends from here on. */
  const names = new Set<string | undefined>();
  second.page.on('request', (request) => names.add(request.headers().authorization));
  await signInAs('Noor Haddad', first);
  await first.threads().getByText('A name for the cat').waitFor();
  for (const window of [first, second]) expect(await window.screen()).not.toMatch(own);
  expect([...names].filter(Boolean)).toEqual([]);

  await second.signIn(); // needs no browser, since the first window has signed in
  await second.threads().getByText('A name for the cat').waitFor();
  await second.goHome();
  expect(await second.textIn(second.message())).toBe('');
  expect(await second.screen()).not.toMatch(own);
  expect(await second.page.evaluate(() => JSON.stringify(localStorage))).not.toMatch(own);

  await application.close();
  // The browser keeps overwritten values of its storage on the disk for a while, like names of tabs. Texts are never there.
  expect(filesWith(/sourdough|How bread rises|<svg/, profile)).toEqual([]);
});
