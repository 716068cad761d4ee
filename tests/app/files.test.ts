import { execFileSync } from 'node:child_process';
import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { startGateway } from '@vorn/gateway/server';
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import { type Application, launch } from './launch';

const dir = mkdtempSync(join(tmpdir(), 'vorn-files-'));
const folder = join(dir, 'work');
const notes = join(folder, 'notes.md');

let gateway: Awaited<ReturnType<typeof startGateway>>;
let application: Application;

const openGateway = (port: number) =>
  startGateway({
    port,
    data: join(dir, 'gateway'),
    toolbox: resolve(import.meta.dirname, '../../out/toolbox/index.js'),
  });

/** What is wrong with the cloud worker from now on. */
const trouble = async (wrong: object) => {
  const body = JSON.stringify({ device: 'worker', ...wrong });
  const { ok } = await fetch(`${gateway.url}/_devices`, { method: 'POST', body });
  expect(ok).toBe(true);
};

const find = {
  button: (name: string | RegExp) => application.page.getByRole('button', { name, exact: true }),
  field: (name: string) => application.page.getByRole('textbox', { name, exact: true }),
  heading: (name: string) => application.page.getByRole('heading', { name, exact: true }),
  text: (text: string) => application.page.getByText(text),
};
const goTo = async (path: string) => {
  await find.field('Go to folder').fill(path);
  await find.field('Go to folder').press('Enter');
};

beforeAll(async () => {
  mkdirSync(folder);
  gateway = await openGateway(0);
  application = await launch({ args: ['--gateway-port', String(gateway.port)] });
  await find.button('Files').click();
});
beforeEach(async () => {
  writeFileSync(notes, 'as it was\n');
  await find.button(/this machine/).click();
  await goTo(folder);
  await find.button('notes.md').click();
  await find.field('Text').waitFor();
});
afterAll(async () => {
  await application.close();
  await gateway.close();
  rmSync(dir, { recursive: true });
});

test('files of this machine open while the gateway is away, and what was typed is saved once it is back', async () => {
  await gateway.close();
  await goTo(dir);
  await find.button('work/').click();
  await find.button('notes.md').click();
  await find.field('Text').fill('typed meanwhile\n');
  await find.button('Save').click();
  await find.text('No answer came').waitFor();

  gateway = await openGateway(gateway.port);
  await expect
    .poll(
      async () => {
        if (await find.button('Save').isEnabled()) await find.button('Save').click();
        return readFileSync(notes, 'utf8');
      },
      { timeout: 20_000, interval: 200 },
    )
    .toBe('typed meanwhile\n');
});

test('a device whose toolbox has stopped is offline, not empty', async () => {
  await find.button('Cloud worker: online').click();
  await find.text('This folder is empty.').waitFor();
  await trouble({ offline: true });
  await find.button('Reload').click();
  await find.text('Cloud worker is offline.').waitFor();
  expect(await find.text('This folder is empty.').count()).toBe(0);
  await trouble({ offline: false });
  await find.button('Try again').click();
  await find.text('This folder is empty.').waitFor();
});

test('a file that another program only touched is saved without a word', async () => {
  await find.field('Text').fill('mine\n');
  writeFileSync(notes, 'as it was\n');
  await find.button('Save').click();
  await expect.poll(() => readFileSync(notes, 'utf8')).toBe('mine\n');
});

test('a text that another program has changed is overwritten only by who knows it', async () => {
  await find.field('Text').fill('mine\n');
  writeFileSync(notes, 'theirs\n');
  await find.button('Save').click();
  await find.text('Another program changed this file.').waitFor();
  expect(readFileSync(notes, 'utf8')).toBe('theirs\n');
  expect(await find.field('Text').inputValue()).toBe('mine\n');

  await find.button('Save over it').click();
  await find.text('Another program changed this file.').waitFor({ state: 'detached' });
  expect(readFileSync(notes, 'utf8')).toBe('mine\n');
});

test('a picture is shown, and what has changed in a repository', async () => {
  const picture = 'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAQAAAC1HAwCAAAAC0lEQVR42mNk+A8AAQUBAScY42YAAAAASUVORK5CYII=';
  const repository = join(dir, 'repository');
  const git = (...args: string[]) => execFileSync('git', ['-C', repository, ...args]);
  mkdirSync(repository);
  git('init', '--initial-branch=trunk');
  writeFileSync(join(repository, 'dot #1.png'), Buffer.from(picture, 'base64'));
  writeFileSync(join(repository, 'a.txt'), 'before\n');
  git('add', '.');
  git('-c', 'user.name=Ada', '-c', 'user.email=ada@example.com', 'commit', '--message=The first commit');
  writeFileSync(join(repository, 'a.txt'), 'after\n');

  await goTo(repository);
  await find.heading('trunk').waitFor();
  await find.text('The first commit').waitFor();
  await find.text('1 unstaged').click();
  await find.text('modified a.txt').click();
  await find.text('-before\n+after').waitFor();

  await find.button('dot #1.png').click();
  const shown = application.page.getByRole('img', { name: 'dot #1.png' });
  await expect.poll(() => shown.evaluate((image: HTMLImageElement) => image.naturalWidth)).toBe(1);
});

test.each([
  ['new\\x0aline', 'new\nline'],
  ['-rf', '-rf'],
  ['100%25.txt', '100%25.txt'],
  ['a#b?c&d', 'a#b?c&d'],
  ['half \\xc3', Buffer.from('half \xc3', 'latin1')],
])('a file named %s is listed, opened and renamed', async (shown, name) => {
  writeFileSync(Buffer.concat([Buffer.from(`${folder}/`), Buffer.from(name)]), `in ${shown}`);
  await find.button('Reload').click();
  await find.button(shown).click();
  await find.heading(shown).waitFor();
  await expect.poll(() => find.field('Text').inputValue()).toBe(`in ${shown}`);

  await find.button('Rename').last().click();
  await find.field('New name').fill('plain');
  await find.button('Save name').click();
  await find.heading('plain').waitFor();
  expect(readdirSync(folder).sort()).toEqual(['notes.md', 'plain']);
  rmSync(join(folder, 'plain'));
});
