import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { startGateway } from '@vorn/gateway/server';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Application, launch } from './launch';

const dir = mkdtempSync(join(tmpdir(), 'vorn-files-'));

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
  text: (text: string) => application.page.getByText(text),
};

/** A new folder on this machine, with these files in it. */
const makeFolder = (files: [name: string | Buffer, text: string][]) => {
  const folder = mkdtempSync(join(dir, 'work-'));
  for (const [name, text] of files) writeFileSync(Buffer.concat([Buffer.from(`${folder}/`), Buffer.from(name)]), text);
  return folder;
};
const openFolder = async (path: string) => {
  await find.field('Folder').fill(path);
  await find.button('Open').click();
};
const readText = () => find.field('Text').inputValue();

beforeAll(async () => {
  gateway = await openGateway(0);
  application = await launch({ args: ['--gateway-port', String(gateway.port)] });
  await find.button('Files').click();
});
afterAll(async () => {
  await application.close();
  await gateway.close();
  rmSync(dir, { recursive: true });
});

test('a device whose toolbox has stopped is offline, not empty', async () => {
  await find.button('Cloud worker: online').click();
  await find.text('This folder is empty.').waitFor();
  await trouble({ offline: true });
  await find.button('Open').click();
  await find.text('This device is offline.').waitFor();
  expect(await find.text('This folder is empty.').count()).toBe(0);
  await trouble({ offline: false });
  await find.button('Open').click();
  await find.text('This folder is empty.').waitFor();
});

test('a file with an odd name is listed, opened and renamed', async () => {
  const names: [shown: string, name: string | Buffer][] = [
    ['new\\x0aline', 'new\nline'],
    ['-rf', '-rf'],
    ['100%25.txt', '100%25.txt'],
    ['a#b?c&d', 'a#b?c&d'],
    ['half \\xc3', Buffer.from('half \xc3', 'latin1')],
  ];
  const folder = makeFolder(names.map(([shown, name]) => [name, `in ${shown}`]));
  await find.button(/this machine/).click();
  await openFolder(folder);
  for (const [index, [shown]] of names.entries()) {
    await find.button(shown).click();
    expect(await readText()).toBe(`in ${shown}`);
    await find.field('New name').fill(`plain ${index}`);
    await find.button('Rename').click();
    await find.text(`/plain ${index}`).waitFor();
    await find.button('Close').click();
  }
  expect(readdirSync(folder).sort()).toEqual(names.map((_, index) => `plain ${index}`));
});

test('a text that another program has changed is overwritten only by who knows it', async () => {
  const folder = makeFolder([['notes.md', 'as it was\n']]);
  const notes = join(folder, 'notes.md');
  await find.button(/this machine/).click();
  await openFolder(folder);
  await find.button('notes.md').click();
  await find.field('Text').fill('mine\n');
  writeFileSync(notes, 'theirs\n');
  await find.button('Save').click();
  await find.text('Another program changed this file.').waitFor();
  expect(readFileSync(notes, 'utf8')).toBe('theirs\n');
  expect(await readText()).toBe('mine\n');

  await find.button('Save over it').click();
  await find.button('Close').click();
  expect(readFileSync(notes, 'utf8')).toBe('mine\n');
});

test('files of this machine open while the gateway is away, and what was typed is saved once it is back', async () => {
  const folder = makeFolder([['notes.md', 'as it was\n']]);
  await gateway.close();
  await find.button(/this machine/).click();
  await openFolder(folder);
  await find.button('notes.md').click();
  await find.field('Text').fill('typed meanwhile\n');
  await find.button('Save').click();
  await find.text('That did not work.').waitFor();

  gateway = await openGateway(gateway.port);
  const save = async () => {
    if (await find.button('Save').isVisible()) await find.button('Save').click();
    return readFileSync(join(folder, 'notes.md'), 'utf8');
  };
  await expect.poll(save, { timeout: 20_000 }).toBe('typed meanwhile\n');
});
